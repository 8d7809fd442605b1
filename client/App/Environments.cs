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
public sealed record EnvironmentData(EnvironmentMode Mode);

public static class Environments
{
    public static EnvironmentData Production { get; } = new(EnvironmentMode.Production);

    /// <summary>The environment that this program plays in.</summary>
    public static EnvironmentData Env => Production;
}
