using System.Text;
using Newtonsoft.Json;

namespace Qel.Modules.Networking;

public enum HTTPMethod
{
    Unknown,
    Get,
    Post,
    Patch,
    Put,
}

public static class HTTPMethodExtensions
{
    /// <summary>The body of a request as JSON; throws when there can be no such request.</summary>
    public static byte[] Write(this HTTPMethod method, object? body) => (method, body) switch
    {
        (HTTPMethod.Unknown, _) => throw new ArgumentException("Invalid HTTP method"),
        (_, null) => [],
        (HTTPMethod.Get, _) => throw new ArgumentException("GET method does not allow payload"),
        _ => Encoding.UTF8.GetBytes(JsonConvert.SerializeObject(body)),
    };

    /// <summary>The method as it goes over the line.</summary>
    public static string ToText(this HTTPMethod method) => method.ToString().ToUpperInvariant();
}
