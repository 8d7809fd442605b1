using System.Collections.Specialized;
using System.Text.RegularExpressions;

namespace Qel.Modules.Networking;

/// <summary>Writes addresses with their queries.</summary>
public static partial class RequestUri
{
    /// <summary>Puts the parameters in the place of an address's query, last name first, as the services have always got them.</summary>
    public static Uri Build(string url, NameValueCollection? parameters)
    {
        var written = from name in parameters?.AllKeys.Reverse() ?? []
                      let values = parameters!.GetValues(name)
                      where values != null
                      select $"{Escape(name ?? "").Replace("=", "%3D")}={Escape(string.Join(", ", values))}";
        return new UriBuilder(url) { Query = string.Join("&", written), Fragment = "" }.Uri;
    }

    /// <summary>An address that may stand in a log.</summary>
    public static string WithoutTokens(Uri uri) => Tokens.Replace(uri.AbsoluteUri, "$1***");

    /// <summary>Keeps a value whole; all else goes out as it stands, since the services read it so.</summary>
    private static string Escape(string text) => text.Replace("&", "%26").Replace("#", "%23").Replace("+", "%2B");

    [GeneratedRegex("([?&][^=&]*token=)[^&]*", RegexOptions.IgnoreCase)]
    private static partial Regex Tokens { get; }
}
