using Engine.Services;
using Newtonsoft.Json.Linq;

namespace Orvalis.Platform.Configuration;

public enum ConfigSource
{
    Remote,
    DiskCache,
    EngineJsonFiles,
}

/// <summary>A named part of the configuration, as its source provided it.</summary>
/// <param name="CreatedAt">When the scope was read, as Unix time in seconds.</param>
public sealed record ConfigScope(string ScopeName, JObject RawScope, ConfigSource ConfigSource, long CreatedAt)
{
    public bool IsValid => !string.IsNullOrWhiteSpace(ScopeName) && RawScope != null;

    /// <summary>Converts the scope to an object, or returns the type's default if that fails.</summary>
    public T? Parse<T>()
    {
        try
        {
            return TolerantReader.Read<T>(RawScope);
        }
        catch (Exception)
        {
            return default;
        }
    }
}

/// <summary>The scopes that a request has found.</summary>
public sealed class Scopes(IReadOnlyDictionary<string, ConfigScope> scopes)
{
    public IReadOnlyList<string> ScopesFound => [.. scopes.Keys];

    public ConfigScope? GetConfigScope(string? scopeName) => scopeName == null ? null : scopes.GetValueOrDefault(scopeName);
}
