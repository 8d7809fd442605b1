using System.Collections.Specialized;
using Orvalis.Platform.Configuration;

namespace Orvalis.Platform;

/// <summary>Fetches named scopes of configuration from the service, from its cached responses or from the build.</summary>
public interface IConfiguration
{
    /// <summary>
    /// Returns a scope that <see cref="FetchFromRemote{T}"/> or <see cref="FetchManyFromRemote"/> has fetched before, or the
    /// default.
    /// </summary>
    T? Get<T>(T? defaultConfig = default, string? scope = null);

    /// <summary>
    /// Like <see cref="Get{T}"/>, but for a type that is only known at run time. Also returns whether the result is a scope and not
    /// the default.
    /// </summary>
    (object? Config, bool IsFound) GetByType(Type type, object? defaultConfig = null, string? scope = null);

    /// <summary>Fetches one scope from the service and stores it for <see cref="Get{T}"/>.</summary>
    Task<Result<T?>> FetchFromRemote<T>(string? scope = null, NameValueCollection? appFilters = null);

    /// <summary>
    /// Fetches scopes from the service and stores them for <see cref="Get{T}"/>. Even after a success, some can still be missing.
    /// </summary>
    Task<Result> FetchManyFromRemote(IReadOnlyList<string>? scopes = null, NameValueCollection? appFilters = null);

    /// <summary>Queries one source after another until all scopes are found. Even after a success, some can still be missing.</summary>
    Task<Result<Scopes>> FetchScopes(IReadOnlyList<string> scopes, GetScopesArguments args);

    /// <summary>Queries a single source.</summary>
    Task<Result<Scopes>> FetchScopes(IReadOnlyList<string> scopes, ConfigSource configSource, GetScopesArguments args);

    /// <summary>Deletes the service's cached responses for this account.</summary>
    Task CleanDiskCache();
}

public static class ConfigurationConstants
{
    /// <summary>The scope for calls that do not specify one, unless the game has chosen another default.</summary>
    public const string ScopeDefault = "client-config";
}
