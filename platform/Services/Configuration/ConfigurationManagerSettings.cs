using Engine.Services;
using Newtonsoft.Json;

namespace Orvalis.Platform.Configuration;

/// <summary>
/// Whether a build contains its own scopes, and where they are. The settings come from the resource with the same name as this
/// class.
/// </summary>
internal sealed record ConfigurationManagerSettings
{
    private const string ResourcesFolder = "Resources";

    public bool EnableLocalFallbackConfigs { get; init; }

    /// <summary>The project folder that contains the scopes, with a subfolder for each environment.</summary>
    public string ConfigsFolderPath { get; init; } = "";

    /// <summary>Loads the settings. A build without them contains no scopes.</summary>
    public static ConfigurationManagerSettings Load(Resources resources) =>
        resources.ReadText(nameof(ConfigurationManagerSettings)) is { } text
            ? JsonConvert.DeserializeObject<ConfigurationManagerSettings>(text) ?? new()
            : new();

    /// <summary>Returns the resource folder with an environment's scopes, or null if the build contains no scopes.</summary>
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

/// <summary>Which scopes to include in a build. The platform itself does not use this setting.</summary>
public enum ScopesFilter
{
    All,
    Allowlist,
    Denylist,
}

public static class ScopesFilterExtension
{
    /// <summary>Parses the name of a filter, ignoring case. Any other text means all scopes.</summary>
    public static ScopesFilter ToScopeFilter(this string text) => text.ToLowerInvariant() switch
    {
        "allowlist" => ScopesFilter.Allowlist,
        "denylist" => ScopesFilter.Denylist,
        _ => ScopesFilter.All,
    };

    public static IReadOnlyList<PlatformEnvironment> AvailableEnvironments() =>
        [PlatformEnvironment.Development, PlatformEnvironment.Staging, PlatformEnvironment.Production];
}
