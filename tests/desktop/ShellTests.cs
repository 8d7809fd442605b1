using Engine.Desktop;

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
}
