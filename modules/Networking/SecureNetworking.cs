using System.Collections.Specialized;
using System.Text;
using Engine;
using Engine.Graphics;
using Engine.Services;
using Newtonsoft.Json;

namespace Qel.Modules;

/// <summary>An HTTP client with basic authentication.</summary>
public static class SecureNetworking
{
    public static Task<Response?> Get(
        string url, string path, string? login = null, string? password = null,
        NameValueCollection? queryParameters = null, NameValueCollection? headers = null) =>
        Send("GET", url, path, login, password, [], queryParameters, headers);

    public static Task<Response?> Post(
        string url, string path, string? login, string? password, byte[] data,
        NameValueCollection? queryParameters = null, NameValueCollection? headers = null) =>
        Send("POST", url, path, login, password, data, queryParameters, headers);

    public static Task<Response?> Post(
        string url, string path, string? login, string? password, IReadOnlyDictionary<string, string>? parameters,
        NameValueCollection? queryParameters = null, NameValueCollection? headers = null) =>
        Send("POST", url, path, login, password, DictionaryToDataArray(parameters), queryParameters, headers);

    public static Task<Response?> Put(
        string url, string path, string? login, string? password, IReadOnlyDictionary<string, string>? parameters,
        NameValueCollection? queryParameters = null, NameValueCollection? headers = null) =>
        Send("PUT", url, path, login, password, DictionaryToDataArray(parameters), queryParameters, headers);

    public static Task<Response?> Patch(
        string url, string path, string? login, string? password, IReadOnlyDictionary<string, string>? parameters,
        NameValueCollection? queryParameters = null, NameValueCollection? headers = null) =>
        Send("PATCH", url, path, login, password, DictionaryToDataArray(parameters), queryParameters, headers);

    /// <summary>Serialises a dictionary as a JSON object in UTF-8.</summary>
    public static byte[] DictionaryToDataArray(IReadOnlyDictionary<string, string>? parameters) =>
        Encoding.UTF8.GetBytes(JsonConvert.SerializeObject(parameters ?? new Dictionary<string, string>()));

    /// <summary>Sends a request. Returns null if there is no response.</summary>
    /// <param name="login">Only sent together with a password.</param>
    /// <param name="headers">These replace default headers with the same names.</param>
    public static async Task<Response?> Send(
        string method,
        string url,
        string path,
        string? login,
        string? password,
        byte[] data,
        NameValueCollection? queryParameters = null,
        NameValueCollection? headers = null)
    {
        // Creates the clock if there is none yet, so that it requests the time from servers.
        _ = SafeDateTime.UtcNow;
        var request = new WebRequest(method, ComposeAddress(url, path, queryParameters))
        {
            Body = data,
            Headers = { ["Content-Type"] = "application/json; charset=UTF-8" },
        };
        if (!string.IsNullOrEmpty(login) && !string.IsNullOrEmpty(password))
            request.Headers["Authorization"] = "Basic " + Convert.ToBase64String(Encoding.UTF8.GetBytes($"{login}:{password}"));
        foreach (var (name, value) in Pairs(headers))
            request.Headers[name] = value;
        var response = await EngineHost.Current!.Web.Send(request);
        return response.Status == 0 ? null : new Response(response.Status, response.Body);
    }

    internal static Uri ComposeAddress(string url, string path, NameValueCollection? queryParameters)
    {
        if (path.StartsWith('/'))
            path = path.Trim('/');
        var query = from pair in Pairs(queryParameters)
                    where !string.IsNullOrEmpty(pair.Value)
                    select $"{Uri.EscapeDataString(pair.Name)}={Uri.EscapeDataString(pair.Value)}";
        return new Uri($"{url}{(url.EndsWith('/') ? "" : "/")}{path}{(queryParameters == null ? "" : "?")}{string.Join('&', query)}");
    }

    private static IEnumerable<(string Name, string Value)> Pairs(NameValueCollection? collection) =>
        from name in collection?.AllKeys ?? []
        from value in collection!.GetValues(name) ?? []
        select (name ?? "", value);

    public sealed class Response(int statusCode, byte[] data)
    {
        private const int NotModified = 304;

        public int StatusCode => statusCode;

        public byte[] Data => data;

        public string DataAsText => field ??= Encoding.UTF8.GetString(data);

        /// <summary>The response as an image, or null if it is not an image that the game can show.</summary>
        public ImagePage? DataAsTexture2D => field ??= ImagePage.ReadInfo("a response", data);

        public bool IsSuccess => statusCode is (>= 200 and <= 299) or NotModified;
    }
}
