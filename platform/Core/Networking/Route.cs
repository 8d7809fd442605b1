namespace Orvalis.Platform.Networking;

/// <summary>One request that a service answers, as a line of data.</summary>
/// <typeparam name="TAsk">What a caller gives.</typeparam>
/// <typeparam name="TAnswer">What the service answers, read from JSON.</typeparam>
public sealed record Route<TAsk, TAnswer>(HTTPMethod Method, Func<TAsk, string> Path, Func<TAsk, IEnumerable<(string Name, object? Value)>>? Query, Func<TAsk, object?>? Body);

/// <summary>Writes routes. A path may depend on what is asked; a body is what is asked, unless the route makes another one.</summary>
public static class Route
{
    public static Route<TAsk, TAnswer> Get<TAsk, TAnswer>(string path, Func<TAsk, IEnumerable<(string Name, object? Value)>>? query = null) =>
        Get<TAsk, TAnswer>(_ => path, query);

    public static Route<TAsk, TAnswer> Get<TAsk, TAnswer>(Func<TAsk, string> path, Func<TAsk, IEnumerable<(string Name, object? Value)>>? query = null) =>
        new(HTTPMethod.Get, path, query, null);

    public static Route<TAsk, TAnswer> Post<TAsk, TAnswer>(string path, Func<TAsk, object?>? body = null) => Post<TAsk, TAnswer>(_ => path, body);

    public static Route<TAsk, TAnswer> Post<TAsk, TAnswer>(Func<TAsk, string> path, Func<TAsk, object?>? body = null) =>
        new(HTTPMethod.Post, path, null, body ?? Itself);

    public static Route<TAsk, TAnswer> Put<TAsk, TAnswer>(Func<TAsk, string> path, Func<TAsk, object?>? body = null) =>
        new(HTTPMethod.Put, path, null, body ?? Itself);

    public static Route<TAsk, TAnswer> Patch<TAsk, TAnswer>(Func<TAsk, string> path, Func<TAsk, object?>? body = null) =>
        new(HTTPMethod.Patch, path, null, body ?? Itself);

    private static object? Itself<TAsk>(TAsk ask) => ask;
}
