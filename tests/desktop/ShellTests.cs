using Engine.Desktop;
using Engine.Graphics;
using Engine.Interface;

namespace Engine.Tests;

public sealed class ShellTests(StudioFixture studio) : IClassFixture<StudioFixture>
{
    [PictureFact]
    public void Text_copied_to_the_clipboard_is_pasted_unchanged()
    {
        // The clipboard needs the window system, which the renderer has started.
        var pasted = studio.Run(static _ => new DesktopShell { Clipboard = "Größe 12" }.Clipboard);

        Assert.Equal("Größe 12", pasted);
    }

    [PictureFact]
    public void Graphics_capabilities_are_read_and_drawing_still_works_afterwards()
    {
        var facts = studio.Run(static renderer => GraphicsProbe.Read(renderer.Device));

        Assert.NotEmpty(facts.Vendor);
        Assert.InRange(facts.MaxTextureSize, 2048, 1 << 20);
        Assert.Contains(GraphicsFeature.Texture3D, facts.Features);
        Assert.Contains("Color", facts.TextureFormats);
        Assert.Contains("Color", facts.RenderTextureFormats);
        using var host = new EngineHost();
        host.Build("Page", static page =>
        {
            page.Add<Canvas>();
            page.Add(new Image { Color = Color.Parse("#ff0000") });
            page.Rectangle!.Stretch();
        });
        Assert.Equal(Color.Parse("#ff0000"), studio.TakeScreenshot(host)[5, 5]);
    }
}
