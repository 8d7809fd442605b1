namespace Orvalis.Platform;

/// <summary>Decides which servers and files a build uses.</summary>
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
    public static IReadOnlyList<PlatformEnvironment> AvailableEnvironments { get; } =
        [PlatformEnvironment.Development, PlatformEnvironment.Staging, PlatformEnvironment.Production];

    /// <summary>Returns the environment's name in the platform's services. Some environments share a name.</summary>
    public static string ToLowercaseString(this PlatformEnvironment environment) => environment switch
    {
        PlatformEnvironment.Sandbox or PlatformEnvironment.Development => "development",
        PlatformEnvironment.Internal or PlatformEnvironment.Staging => "staging",
        PlatformEnvironment.Alpha => "alpha",
        PlatformEnvironment.Production => "production",
        _ => "unknown",
    };
}
