namespace Orvalis.Platform;

/// <summary>Which records the platform logs, and in which form.</summary>
public sealed class PlatformLoggerOptions(PlatformLogLevel logLevel = PlatformLogLevel.Info)
{
    public PlatformLogLevel LogLevel { get; set; } = logLevel;

    /// <summary>Whether each record starts with its message on a separate line.</summary>
    public bool EnableHumanReadableOutput { get; set; } = true;

    /// <summary>Seconds between uploads of the log, or null for no uploads.</summary>
    internal int? LogUploadIntervalInSeconds { get; set; }

    internal static PlatformLoggerOptions DefaultOptions(PlatformEnvironment environment) => new(environment switch
    {
        PlatformEnvironment.Sandbox or PlatformEnvironment.Development => PlatformLogLevel.Debug,
        PlatformEnvironment.Alpha or PlatformEnvironment.Production => PlatformLogLevel.Warn,
        _ => PlatformLogLevel.Info,
    });
}
