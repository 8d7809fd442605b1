namespace Qel.Modules;

/// <summary>Where a host's modules find the services that they ask, and how they introduce themselves there.</summary>
public sealed class ModuleSettings
{
    /// <summary>Answers a GET with the seconds since 1970 as plain text.</summary>
    public Uri TimeService { get; set; } = new("https://time.qel.example/");

    /// <summary>Names of machines that tell the time over UDP; they are asked in turn.</summary>
    public IReadOnlyList<string> TimeServers { get; set; } = [];

    public int TimeServerPort { get; set; } = 123;

    public string RemoteConfigUrl { get; set; } = "https://remote-config.qel.example/";

    public string RemoteConfigUser { get; set; } = "";

    public string RemoteConfigPassword { get; set; } = "";

    public string ExchangeRatesUrl { get; set; } = "https://pricing.qel.example/";

    /// <summary>What the event service knows the game by.</summary>
    public string AnalyticsAppKey { get; set; } = "";
}
