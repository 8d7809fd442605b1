using System.Collections.Specialized;
using System.Text.RegularExpressions;

namespace Qel.Modules.Networking;

/// <summary>Builds addresses with query strings.</summary>
public static partial class RequestUri
{
    /// <summary>Replaces an address's query by the parameters, last name first, as the services have always got them.</summary>
    public static Uri Build(string url, NameValueCollection? parameters)
    {
        var written = from name in parameters?.AllKeys.Reverse() ?? []
                      let values = parameters!.GetValues(name)
                      where values != null
                      select $"{Escape(name ?? "").Replace("=", "%3D")}={Escape(string.Join(", ", values))}";
        return new UriBuilder(url) { Query = string.Join("&", written), Fragment = "" }.Uri;
    }

    /// <summary>Redacts tokens, so that the address may stand in a log.</summary>
    public static string WithoutTokens(Uri uri) => Tokens.Replace(uri.AbsoluteUri, "$1***");

    /// <summary>Escapes only what would end a value; the services read everything else unescaped.</summary>
    private static string Escape(string text) => text.Replace("&", "%26").Replace("#", "%23").Replace("+", "%2B");

    [GeneratedRegex("([?&][^=&]*token=)[^&]*", RegexOptions.IgnoreCase)]
    private static partial Regex Tokens { get; }
}
