using System.Collections.Specialized;
using System.Text.RegularExpressions;

namespace Qel.Modules.Networking;

/// <summary>Builds addresses with query strings.</summary>
public static partial class RequestUri
{
    /// <summary>
    /// Replaces the query of an address with the given parameters, in reverse order. The services may depend on that order.
    /// </summary>
    public static Uri Build(string url, NameValueCollection? parameters)
    {
        var written = from name in parameters?.AllKeys.Reverse() ?? []
                      let values = parameters!.GetValues(name)
                      where values != null
                      select $"{Escape(name ?? "").Replace("=", "%3D")}={Escape(string.Join(", ", values))}";
        return new UriBuilder(url) { Query = string.Join("&", written), Fragment = "" }.Uri;
    }

    /// <summary>Returns an address for the log, without the values of tokens.</summary>
    public static string WithoutTokens(Uri uri) => Tokens.Replace(uri.AbsoluteUri, "$1***");

    /// <summary>Only escapes characters that would end a value or be read as a space. The services expect all others unescaped.</summary>
    private static string Escape(string text) => text.Replace("&", "%26").Replace("#", "%23").Replace("+", "%2B");

    [GeneratedRegex("([?&][^=&]*token=)[^&]*", RegexOptions.IgnoreCase)]
    private static partial Regex Tokens { get; }
}
