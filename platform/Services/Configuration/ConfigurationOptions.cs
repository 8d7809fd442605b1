namespace Orvalis.Platform;

/// <param name="Initialized">Called with the result of the initial request.</param>
/// <param name="DefaultScope">The scope for calls that do not specify one. By default, this is "client-config".</param>
/// <param name="DisableFetchOnInit">Whether to skip the initial request. <paramref name="Initialized"/> then reports success.</param>
public sealed record ConfigurationOptions(
    Action<Result>? Initialized = null,
    string? DefaultScope = null,
    bool DisableFetchOnInit = false,
    float DefaultTimeoutInSeconds = 3);
