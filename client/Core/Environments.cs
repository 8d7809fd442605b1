using Orvalis.Platform;

namespace Taloran.Client.App;

/// <summary>The deployment stage of an environment.</summary>
public enum EnvironmentMode
{
    Local = 0,
    Development = 1,
    Staging = 2,
    Production = 3,
}

/// <summary>A set of servers that belong together. Two environments are equal if they have the same mode.</summary>
public sealed class EnvironmentData : IEquatable<EnvironmentData>
{
    public required EnvironmentMode Mode { get; init; }

    /// <summary>The matching environment of the platform's services.</summary>
    public required PlatformEnvironment PlatformEnvironment { get; init; }

    /// <summary>The host name of the account server, unless the player configures another one.</summary>
    public required string MetagameUrl { get; init; }

    /// <summary>The default port for account servers that the player configures. The next port is for HTTPS.</summary>
    public int MetagamePort { get; init; } = 3250;

    /// <summary>The name of the CA certificate file with which the account server is verified.</summary>
    public required string TlsCrt { get; init; }

    /// <summary>The URL of the servers' configuration documents. Each document is available under its hash.</summary>
    public required string ConfigUrl { get; init; }

    /// <summary>The URL of a web server for developers, or null. Has no effect yet.</summary>
    public string? HttpServerUrl { get; init; }

    /// <summary>Has no effect yet. Without an app store, purchases are always simulated.</summary>
    public bool SimulatePurchases { get; init; }

    public bool Equals(EnvironmentData? other) => other?.Mode == Mode;

    public override bool Equals(object? obj) => Equals(obj as EnvironmentData);

    public override int GetHashCode() => (int)Mode;

    public override string ToString() => $"{Mode}";
}

public static class Environments
{
    public static EnvironmentData Production { get; } = new()
    {
        Mode = EnvironmentMode.Production,
        PlatformEnvironment = PlatformEnvironment.Production,
        MetagameUrl = "localhost",
        TlsCrt = "ca_root.crt",
        ConfigUrl = "https://documents.qel.example/configurations",
    };

    public static IReadOnlyList<EnvironmentData> All { get; } = [Production];

    /// <summary>The environment that this program uses.</summary>
    public static EnvironmentData Env => Production;
}
