using Engine.Services;
using Newtonsoft.Json;

namespace Orvalis.Platform.Configuration;

/// <summary>Says whether a build carries scopes of its own, and where they lie. It is a resource of this name.</summary>
internal sealed record ConfigurationManagerSettings
{
    private const string ResourcesFolder = "Resources";

    public bool EnableLocalFallbackConfigs { get; init; }

    /// <summary>The folder with one folder for each environment, as the project knows it.</summary>
    public string ConfigsFolderPath { get; init; } = "";

    /// <summary>A build without settings carries no scopes.</summary>
    public static ConfigurationManagerSettings Load(Resources resources) =>
        resources.ReadText(nameof(ConfigurationManagerSettings)) is { } text ? JsonConvert.DeserializeObject<ConfigurationManagerSettings>(text) ?? new() : new();

    /// <summary>Where the resources have the scopes of an environment; null when the build carries none.</summary>
    public string? GetConfigsFolderPathFromResources(string environment)
    {
        if (!EnableLocalFallbackConfigs)
            return null;
        var begin = ConfigsFolderPath.IndexOf(ResourcesFolder, StringComparison.Ordinal);
        if (begin < 0)
            throw new InvalidOperationException("'ConfigsFolderPath' must be under a 'Resources' folder.");
        var folder = ConfigsFolderPath[(begin + ResourcesFolder.Length)..].TrimStart('/', '\\');
        return folder.Length == 0 ? null : $"{folder}/{environment}";
    }
}

/// <summary>Which scopes whoever makes a build puts into it.</summary>
public enum ScopesFilter
{
    All,
    Allowlist,
    Denylist,
}

public static class ScopesFilterExtension
{
    /// <summary>The filter with a name, in any letter case; whatever is no filter stands for all scopes.</summary>
    public static ScopesFilter ToScopeFilter(this string text) => text.ToLowerInvariant() switch
    {
        "allowlist" => ScopesFilter.Allowlist,
        "denylist" => ScopesFilter.Denylist,
        _ => ScopesFilter.All,
    };

    /// <summary>The environments that scopes can be built in for.</summary>
    public static IReadOnlyList<PlatformEnvironment> AvailableEnvironments() => [PlatformEnvironment.Development, PlatformEnvironment.Staging, PlatformEnvironment.Production];
}
