using Engine;

namespace Taloran.Client.App;

/// <summary>Shows pages in the player's browser.</summary>
public static class WebPages
{
    /// <summary>Opens a web page. Only HTTP and HTTPS, as addresses come from outside.</summary>
    public static void OpenPage(this EngineHost host, string address)
    {
        if (Uri.TryCreate(address, UriKind.Absolute, out var page) && (page.Scheme == Uri.UriSchemeHttps || page.Scheme == Uri.UriSchemeHttp))
            host.Shell.Open(page);
    }

    public static void OpenTermsOfService(this EngineHost host) => host.OpenPage(Configurations.Base.TermsOfServiceLink, "terms");

    public static void OpenPrivacyPolicy(this EngineHost host) => host.OpenPage(Configurations.Base.PrivacyPolicyLink, "privacy");

    /// <param name="ownPage">What the game shows in place of an empty link.</param>
    private static void OpenPage(this EngineHost host, string? link, string ownPage)
    {
        if (string.IsNullOrEmpty(link))
            host.Shell.OpenFile(Path.Combine(ContentFolder.Path, "pages", $"{ownPage}.html"));
        else
            host.OpenPage(link);
    }
}
