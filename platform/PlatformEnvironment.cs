namespace Orvalis.Platform;

/// <summary>The servers and files that a build works with.</summary>
public enum PlatformEnvironment
{
    Sandbox,
    Internal,
    Alpha,
    Development,
    Staging,
    Production,
}

public static class PlatformEnvironmentExtension
{
    /// <summary>The environments that servers tell apart.</summary>
    public static IReadOnlyList<PlatformEnvironment> AvailableEnvironments { get; } =
        [PlatformEnvironment.Development, PlatformEnvironment.Staging, PlatformEnvironment.Production];

    /// <summary>The name that servers, headers and the configuration cache know an environment by; some share one.</summary>
    public static string ToLowercaseString(this PlatformEnvironment environment) => environment switch
    {
        PlatformEnvironment.Sandbox or PlatformEnvironment.Development => "development",
        PlatformEnvironment.Internal or PlatformEnvironment.Staging => "staging",
        PlatformEnvironment.Alpha => "alpha",
        PlatformEnvironment.Production => "production",
        _ => "unknown",
    };
}
