namespace Taloran.Client.App;

/// <summary>Where the players' accounts live.</summary>
public enum EnvironmentMode
{
    Local = 0,
    Development = 1,
    Staging = 2,
    Production = 3,
}

/// <summary>A set of servers that belong together.</summary>
/// <param name="ConfigUrl">Where the documents are by which the servers run the game, each under its hash.</param>
public sealed record EnvironmentData(EnvironmentMode Mode, string ConfigUrl);

public static class Environments
{
    public static EnvironmentData Production { get; } = new(EnvironmentMode.Production, "https://documents.qel.example/configurations");

    /// <summary>The environment that this program plays in.</summary>
    public static EnvironmentData Env => Production;
}
