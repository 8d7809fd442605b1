namespace Orvalis.Platform;

/// <summary>What the platform writes to the log, and how.</summary>
public sealed class PlatformLoggerOptions(PlatformLogLevel logLevel = PlatformLogLevel.Info)
{
    public PlatformLogLevel LogLevel { get; set; } = logLevel;

    /// <summary>Whether a record begins with its message as a line of its own.</summary>
    public bool EnableHumanReadableOutput { get; set; } = true;

    /// <summary>Seconds between two uploads of the log, or null to upload nothing.</summary>
    internal int? LogUploadIntervalInSeconds { get; set; }

    internal static PlatformLoggerOptions DefaultOptions(PlatformEnvironment environment) => new(environment switch
    {
        PlatformEnvironment.Sandbox or PlatformEnvironment.Development => PlatformLogLevel.Debug,
        PlatformEnvironment.Alpha or PlatformEnvironment.Production => PlatformLogLevel.Warn,
        _ => PlatformLogLevel.Info,
    });
}
