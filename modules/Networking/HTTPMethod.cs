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
    /// <summary>Why a request of this kind must not be sent, or null.</summary>
    public static string? FindFault(this HTTPMethod method, object? body) => (method, body) switch
    {
        (HTTPMethod.Get, not null) => "GET method does not allow payload",
        (HTTPMethod.Unknown, _) => "Invalid HTTP method",
        _ => null,
    };

    /// <summary>The method as it goes over the line.</summary>
    public static string ToText(this HTTPMethod method) => method.ToString().ToUpperInvariant();
}
