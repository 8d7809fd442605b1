using Engine.Services;
using Newtonsoft.Json.Linq;

namespace Orvalis.Platform.Configuration;

/// <summary>Where a scope comes from.</summary>
public enum ConfigSource
{
    Remote,
    DiskCache,
    EngineJsonFiles,
}

/// <summary>A named piece of configuration, as its source had it.</summary>
/// <param name="CreatedAt">When it was read, in seconds since 1970.</param>
public sealed record ConfigScope(string ScopeName, JObject RawScope, ConfigSource ConfigSource, long CreatedAt)
{
    public bool IsValid => !string.IsNullOrWhiteSpace(ScopeName) && RawScope != null;

    /// <summary>The scope as an object, or the type's default when it does not fit.</summary>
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

/// <summary>The scopes that a fetch has found.</summary>
public sealed class Scopes(IReadOnlyDictionary<string, ConfigScope> scopes)
{
    public IReadOnlyList<string> ScopesFound => [.. scopes.Keys];

    public ConfigScope? GetConfigScope(string? scopeName) => scopeName == null ? null : scopes.GetValueOrDefault(scopeName);
}
