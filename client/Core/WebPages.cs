using Engine;
using Engine.Content;

namespace Taloran.Client.App;

/// <summary>Opens web pages in the player's browser.</summary>
public static class WebPages
{
    private const string Terms = "pages/terms.html";
    private const string Privacy = "pages/privacy.html";

    /// <summary>Opens a web page. Only accepts HTTP and HTTPS because the address may come from a server.</summary>
    public static void OpenPage(this EngineHost host, string address)
    {
        if (ParseLink(address) is { } page)
            host.Shell.Open(page);
    }

    public static void OpenTermsOfService(this EngineHost host) => host.OpenPage(Configurations.Base.TermsOfServiceLink, Terms);

    public static void OpenPrivacyPolicy(this EngineHost host) => host.OpenPage(Configurations.Base.PrivacyPolicyLink, Privacy);

    /// <summary>Throws if a link is empty and the game has no built-in page to show instead.</summary>
    internal static void RequirePages(string folder, AuthoredFile<BaseConfig> config)
    {
        var pages = new[]
        {
            ("termsOfServiceLink", config.Value.TermsOfServiceLink, Terms),
            ("privacyPolicyLink", config.Value.PrivacyPolicyLink, Privacy),
        };
        foreach (var (key, link, page) in pages)
        {
            if (link.Length == 0 && !File.Exists(Path.Combine(folder, page)))
                throw config.CreateError(key, $"is empty, and there is no {page} to show instead.");
        }
    }

    internal static Uri? ParseLink(string address) =>
        Uri.TryCreate(address, UriKind.Absolute, out var page) && (page.Scheme == Uri.UriSchemeHttps || page.Scheme == Uri.UriSchemeHttp) ? page : null;

    /// <param name="defaultPage">The built-in page that is shown if the link is empty.</param>
    private static void OpenPage(this EngineHost host, string? link, string defaultPage)
    {
        if (string.IsNullOrEmpty(link))
            host.Shell.OpenFile(Path.Combine(ContentFolder.Path, defaultPage));
        else
            host.OpenPage(link);
    }
}

/// <summary>A link to a web page, or an empty string.</summary>
public sealed class AuthoredLinkAttribute : AuthoredRuleAttribute
{
    protected override string? Validate(object value) =>
        value is "" || WebPages.ParseLink((string)value) != null ? null : $"'{value}' is not a link; it must start with https:// or http://.";
}
