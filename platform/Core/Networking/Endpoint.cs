namespace Orvalis.Platform.Networking;

/// <summary>A REST endpoint of a service, described as data.</summary>
/// <typeparam name="TRequest">The caller's arguments.</typeparam>
/// <typeparam name="TResponse">The response, parsed from JSON.</typeparam>
public sealed record Endpoint<TRequest, TResponse>(
    HTTPMethod Method,
    Func<TRequest, string> Path,
    Func<TRequest, IEnumerable<(string Name, object? Value)>>? Query,
    Func<TRequest, object?>? Body)
{
    /// <summary>
    /// Whether requests are never retried, because they are not idempotent. If the connection breaks, the caller gets the
    /// error.
    /// </summary>
    public bool IsSentOnce { get; init; }
}

/// <summary>Creates endpoints. GET requests have no body. For other methods, the body is the request itself by default.</summary>
public static class Endpoint
{
    public static Endpoint<TRequest, TResponse> Get<TRequest, TResponse>(
        string path,
        Func<TRequest, IEnumerable<(string Name, object? Value)>>? query = null) =>
        Get<TRequest, TResponse>(_ => path, query);

    public static Endpoint<TRequest, TResponse> Get<TRequest, TResponse>(
        Func<TRequest, string> path,
        Func<TRequest, IEnumerable<(string Name, object? Value)>>? query = null) =>
        new(HTTPMethod.Get, path, query, null);

    public static Endpoint<TRequest, TResponse> Post<TRequest, TResponse>(string path, Func<TRequest, object?>? body = null) =>
        Post<TRequest, TResponse>(_ => path, body);

    public static Endpoint<TRequest, TResponse> Post<TRequest, TResponse>(Func<TRequest, string> path, Func<TRequest, object?>? body = null) =>
        new(HTTPMethod.Post, path, null, body ?? AsBody);

    public static Endpoint<TRequest, TResponse> Put<TRequest, TResponse>(Func<TRequest, string> path, Func<TRequest, object?>? body = null) =>
        new(HTTPMethod.Put, path, null, body ?? AsBody);

    public static Endpoint<TRequest, TResponse> Patch<TRequest, TResponse>(Func<TRequest, string> path, Func<TRequest, object?>? body = null) =>
        new(HTTPMethod.Patch, path, null, body ?? AsBody);

    private static object? AsBody<TRequest>(TRequest request) => request;
}
