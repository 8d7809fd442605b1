using Engine.Desktop;
using Engine.Graphics;

namespace Engine.Tests;

[Collection("Pictures")]
public sealed class ShellTests(StudioFixture studio)
{
    [PictureFact]
    public void What_is_copied_can_be_pasted()
    {
        // Only the window system can copy, and the studio has started it.
        _ = studio.Studio;
        var shell = new DesktopShell { Clipboard = "Größe 12" };

        Assert.Equal("Größe 12", shell.Clipboard);
    }

    [PictureFact]
    public void The_driver_tells_what_it_can_do_and_goes_on_drawing()
    {
        var facts = GraphicsProbe.Read(studio.Studio.Device);

        Assert.NotEmpty(facts.Vendor);
        Assert.InRange(facts.MaxTextureSize, 2048, 1 << 20);
        Assert.Contains(GraphicsFeature.Texture3D, facts.Features);
        Assert.Contains("Color", facts.TextureFormats);
        Assert.Contains("Color", facts.RenderTextureFormats);
        using var host = new EngineHost();
        studio.Studio.Take(host);
    }
}
