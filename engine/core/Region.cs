namespace Engine;

/// <summary>The part of the world for which this machine is set up.</summary>
public static class Region
{
    private const string Unknown = "US";

    /// <summary>The region's code of two letters.</summary>
    public static string Id { get; } =
        Parse(Environment.GetEnvironmentVariable("LC_ALL")) ?? Parse(Environment.GetEnvironmentVariable("LANG")) ?? Unknown;

    // A locale reads like "en_GB.UTF-8"; plain ones name no region.
    private static string? Parse(string? locale) =>
        locale is [_, _, '_', var first, var second, ..] && char.IsAsciiLetterUpper(first) && char.IsAsciiLetterUpper(second)
            ? new string([first, second])
            : null;
}
