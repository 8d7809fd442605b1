using System.Collections.Specialized;
using Orvalis.Platform.Configuration;

namespace Orvalis.Platform;

/// <summary>Fetches named scopes of configuration: from the service, from what it answered before, or from the build.</summary>
public interface IConfiguration
{
    /// <summary>What an earlier <see cref="FetchFromRemote{T}"/> brought, or a default.</summary>
    T? Get<T>(T? defaultConfig = default, string? scope = null);

    /// <summary>The same for a type that is only known at run time, with whether there was something to read.</summary>
    (object? Config, bool IsFound) GetByType(Type type, object? defaultConfig = null, string? scope = null);

    /// <summary>Fetches one scope from the service and keeps it for <see cref="Get{T}"/>.</summary>
    Task<Result<T?>> FetchFromRemote<T>(string? scope = null, NameValueCollection? appFilters = null);

    /// <summary>Fetches scopes from the service and keeps those it has for <see cref="Get{T}"/>.</summary>
    Task<Result> FetchManyFromRemote(IReadOnlyList<string>? scopes = null, NameValueCollection? appFilters = null);

    /// <summary>Falls back from one source to the next until every scope is found; some may still be missing in a success.</summary>
    Task<Result<Scopes>> FetchScopes(IReadOnlyList<string> scopes, GetScopesArguments args);

    /// <summary>Asks a single source.</summary>
    Task<Result<Scopes>> FetchScopes(IReadOnlyList<string> scopes, ConfigSource configSource, GetScopesArguments args);

    /// <summary>Forgets all that the service answered to this account before.</summary>
    Task CleanDiskCache();
}

public static class ConfigurationConstants
{
    /// <summary>The scope of calls that name none, where the game has not chosen another one.</summary>
    public const string ScopeDefault = "client-config";
}
