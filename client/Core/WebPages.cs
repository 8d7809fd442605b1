using Engine;

namespace Taloran.Client.App;

public static class WebPages
{
    /// <summary>Opens a web page in the player's browser. Only HTTP and HTTPS, as addresses come from outside.</summary>
    public static void OpenPage(this EngineHost host, string address)
    {
        if (Uri.TryCreate(address, UriKind.Absolute, out var page) && (page.Scheme == Uri.UriSchemeHttps || page.Scheme == Uri.UriSchemeHttp))
            host.Shell.Open(page);
    }
}
