using Engine;
using Engine.Content;

namespace Taloran.Client.App;

/// <summary>Shows pages in the player's browser.</summary>
public static class WebPages
{
    private const string Terms = "pages/terms.html";
    private const string Privacy = "pages/privacy.html";

    /// <summary>Opens a web page. Only HTTP and HTTPS, as addresses come from outside.</summary>
    public static void OpenPage(this EngineHost host, string address)
    {
        if (ParseLink(address) is { } page)
            host.Shell.Open(page);
    }

    public static void OpenTermsOfService(this EngineHost host) => host.OpenPage(Configurations.Base.TermsOfServiceLink, Terms);

    public static void OpenPrivacyPolicy(this EngineHost host) => host.OpenPage(Configurations.Base.PrivacyPolicyLink, Privacy);

    /// <summary>Refuses an empty link in whose place the game has no page of its own.</summary>
    internal static void RequirePages(string folder, AuthoredFile<BaseConfig> config)
    {
        foreach (var (key, link, page) in new[] { ("termsOfServiceLink", config.Value.TermsOfServiceLink, Terms), ("privacyPolicyLink", config.Value.PrivacyPolicyLink, Privacy) })
        {
            if (link.Length == 0 && !File.Exists(Path.Combine(folder, page)))
                throw config.CreateError(key, $"is empty, and there is no {page} that could be shown in its place.");
        }
    }

    internal static Uri? ParseLink(string address) =>
        Uri.TryCreate(address, UriKind.Absolute, out var page) && (page.Scheme == Uri.UriSchemeHttps || page.Scheme == Uri.UriSchemeHttp) ? page : null;

    /// <param name="defaultPage">What the game shows in place of an empty link.</param>
    private static void OpenPage(this EngineHost host, string? link, string defaultPage)
    {
        if (string.IsNullOrEmpty(link))
            host.Shell.OpenFile(Path.Combine(ContentFolder.Path, defaultPage));
        else
            host.OpenPage(link);
    }
}

/// <summary>A link to a web page that can be opened, or nothing.</summary>
public sealed class AuthoredLinkAttribute : AuthoredRuleAttribute
{
    protected override string? Validate(object value) =>
        value is "" || WebPages.ParseLink((string)value) != null ? null : $"'{value}' is no link; it must begin with https:// or http://.";
}
