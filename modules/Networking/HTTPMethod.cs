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
    /// <summary>Returns the body of a request as JSON. Throws if the method is unknown, or if a GET request would have a body.</summary>
    public static byte[] Write(this HTTPMethod method, object? body) => (method, body) switch
    {
        (HTTPMethod.Unknown, _) => throw new ArgumentException("Invalid HTTP method"),
        (_, null) => [],
        (HTTPMethod.Get, _) => throw new ArgumentException("GET method does not allow payload"),
        _ => Encoding.UTF8.GetBytes(JsonConvert.SerializeObject(body)),
    };

    /// <summary>Returns the name of the method in HTTP, such as "GET".</summary>
    public static string ToText(this HTTPMethod method) => method.ToString().ToUpperInvariant();
}
