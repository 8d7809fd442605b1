namespace Orvalis.Platform.Networking;

/// <summary>One REST endpoint of a service, described as data.</summary>
/// <typeparam name="TAsk">What a caller gives.</typeparam>
/// <typeparam name="TAnswer">What the service answers, read from JSON.</typeparam>
public sealed record Endpoint<TAsk, TAnswer>(HTTPMethod Method, Func<TAsk, string> Path, Func<TAsk, IEnumerable<(string Name, object? Value)>>? Query, Func<TAsk, object?>? Body)
{
    /// <summary>Not idempotent: the service would do it a second time, so the caller hears of a broken line instead.</summary>
    public bool IsSentOnce { get; init; }
}

/// <summary>Describes endpoints. A path may depend on what is asked; a body is what is asked, unless the endpoint makes another one.</summary>
public static class Endpoint
{
    public static Endpoint<TAsk, TAnswer> Get<TAsk, TAnswer>(string path, Func<TAsk, IEnumerable<(string Name, object? Value)>>? query = null) =>
        Get<TAsk, TAnswer>(_ => path, query);

    public static Endpoint<TAsk, TAnswer> Get<TAsk, TAnswer>(Func<TAsk, string> path, Func<TAsk, IEnumerable<(string Name, object? Value)>>? query = null) =>
        new(HTTPMethod.Get, path, query, null);

    public static Endpoint<TAsk, TAnswer> Post<TAsk, TAnswer>(string path, Func<TAsk, object?>? body = null) => Post<TAsk, TAnswer>(_ => path, body);

    public static Endpoint<TAsk, TAnswer> Post<TAsk, TAnswer>(Func<TAsk, string> path, Func<TAsk, object?>? body = null) =>
        new(HTTPMethod.Post, path, null, body ?? Itself);

    public static Endpoint<TAsk, TAnswer> Put<TAsk, TAnswer>(Func<TAsk, string> path, Func<TAsk, object?>? body = null) =>
        new(HTTPMethod.Put, path, null, body ?? Itself);

    public static Endpoint<TAsk, TAnswer> Patch<TAsk, TAnswer>(Func<TAsk, string> path, Func<TAsk, object?>? body = null) =>
        new(HTTPMethod.Patch, path, null, body ?? Itself);

    private static object? Itself<TAsk>(TAsk ask) => ask;
}
