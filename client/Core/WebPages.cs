using Engine;

namespace Taloran.Client.App;

public static class WebPages
{
    /// <summary>Shows a web page in the player's browser. Addresses come from outside: whatever is no web page is left alone.</summary>
    public static void OpenPage(this EngineHost host, string address)
    {
        if (Uri.TryCreate(address, UriKind.Absolute, out var page) && (page.Scheme == Uri.UriSchemeHttps || page.Scheme == Uri.UriSchemeHttp))
            host.Shell.Open(page);
    }
}
