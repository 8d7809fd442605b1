using Orvalis.Platform;

namespace Taloran.Client.App;

/// <summary>Where the players' accounts live.</summary>
public enum EnvironmentMode
{
    Local = 0,
    Development = 1,
    Staging = 2,
    Production = 3,
}

/// <summary>A set of servers that belong together. Those of one mode are the same.</summary>
public sealed class EnvironmentData : IEquatable<EnvironmentData>
{
    public required EnvironmentMode Mode { get; init; }

    /// <summary>The platform's services that go with it.</summary>
    public required PlatformEnvironment PlatformEnvironment { get; init; }

    /// <summary>The account server's machine, unless the player names another.</summary>
    public required string MetagameUrl { get; init; }

    /// <summary>The account server's port; what is asked over HTTPS goes to the next one.</summary>
    public int MetagamePort { get; init; } = 3250;

    /// <summary>The file of the certificate that the account server must prove itself by.</summary>
    public required string TlsCrt { get; init; }

    /// <summary>Where the documents are by which the servers run the game, each under its hash.</summary>
    public required string ConfigUrl { get; init; }

    /// <summary>A web server for those who work on the game, or null.</summary>
    public string? HttpServerUrl { get; init; }

    /// <summary>Whether purchases are only played. Without a phone's store they always are.</summary>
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

    /// <summary>The environment that this program plays in.</summary>
    public static EnvironmentData Env => Production;
}
