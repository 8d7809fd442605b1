namespace Orvalis.Platform.Networking;

/// <summary>One REST endpoint of a service, described as data.</summary>
/// <typeparam name="TRequest">What a caller gives.</typeparam>
/// <typeparam name="TResponse">What the service answers, read from JSON.</typeparam>
public sealed record Endpoint<TRequest, TResponse>(HTTPMethod Method, Func<TRequest, string> Path, Func<TRequest, IEnumerable<(string Name, object? Value)>>? Query, Func<TRequest, object?>? Body)
{
    /// <summary>Not idempotent: the service would do it a second time, so the caller hears of a broken line instead.</summary>
    public bool IsSentOnce { get; init; }
}

/// <summary>Describes endpoints. A path may depend on what is asked; a body is what is asked, unless the endpoint makes another one.</summary>
public static class Endpoint
{
    public static Endpoint<TRequest, TResponse> Get<TRequest, TResponse>(string path, Func<TRequest, IEnumerable<(string Name, object? Value)>>? query = null) =>
        Get<TRequest, TResponse>(_ => path, query);

    public static Endpoint<TRequest, TResponse> Get<TRequest, TResponse>(Func<TRequest, string> path, Func<TRequest, IEnumerable<(string Name, object? Value)>>? query = null) =>
        new(HTTPMethod.Get, path, query, null);

    public static Endpoint<TRequest, TResponse> Post<TRequest, TResponse>(string path, Func<TRequest, object?>? body = null) => Post<TRequest, TResponse>(_ => path, body);

    public static Endpoint<TRequest, TResponse> Post<TRequest, TResponse>(Func<TRequest, string> path, Func<TRequest, object?>? body = null) =>
        new(HTTPMethod.Post, path, null, body ?? AsBody);

    public static Endpoint<TRequest, TResponse> Put<TRequest, TResponse>(Func<TRequest, string> path, Func<TRequest, object?>? body = null) =>
        new(HTTPMethod.Put, path, null, body ?? AsBody);

    public static Endpoint<TRequest, TResponse> Patch<TRequest, TResponse>(Func<TRequest, string> path, Func<TRequest, object?>? body = null) =>
        new(HTTPMethod.Patch, path, null, body ?? AsBody);

    private static object? AsBody<TRequest>(TRequest request) => request;
}
