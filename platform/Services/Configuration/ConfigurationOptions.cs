namespace Orvalis.Platform;

/// <summary>Switches the configuration service on.</summary>
/// <param name="Initialized">Hears how the fetch at the start ended.</param>
/// <param name="DefaultScope">The scope of calls that name none; "client-config" without it.</param>
/// <param name="DisableFetchOnInit">Whether to leave out the fetch at the start.</param>
public sealed record ConfigurationOptions(Action<Result>? Initialized = null, string? DefaultScope = null, bool DisableFetchOnInit = false, float DefaultTimeoutInSeconds = 3);
