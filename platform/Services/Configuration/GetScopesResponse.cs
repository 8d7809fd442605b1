namespace Orvalis.Platform.Configuration;

/// <summary>Why a scope could not be fetched.</summary>
public enum ConfigurationErrorType
{
    DeserializationFailedOnDiskCache,
    DeserializationFailedOnEngineJsonFile,
    DeserializationFailedOnRemote,
    DirectoryNotFound,
    FileNotFound,
    GameVersionDoesNotMatch,
    InternetNotReachable,
    InvalidScopeArgument,
    ProviderNotFound,
    RemoteBadResponse,
    RemoteRequestFailed,
    ScopeNotFoundOnDiskCache,
    ScopeNotFoundOnEngineJsonFiles,
    ScopeNotFoundOnRemote,
    TimeoutException,
    UnexpectedException,
}

internal sealed record ConfigurationError(string Message, ConfigurationErrorType Type, string ScopeName, string Provider);

/// <summary>The scopes that were found, and the errors that occurred.</summary>
internal sealed class GetScopesResponse
{
    public const string UnspecifiedScope = "UnspecifiedScope";

    public OrderedDictionary<string, ConfigScope> Scopes { get; } = [];

    public List<ConfigurationError> Errors { get; } = [];

    public void Add(ConfigScope scope) => Scopes[scope.ScopeName] = scope;

    /// <param name="message">The message without the prefix for its source.</param>
    public void Fail(ConfigSource source, ConfigurationErrorType type, string message, string scope = UnspecifiedScope) =>
        Errors.Add(new ConfigurationError($"[Configuration][Source={source}] {message}", type, scope, source.ToString()));

    public void Merge(GetScopesResponse other)
    {
        foreach (var scope in other.Scopes.Values)
            Add(scope);
        Errors.AddRange(other.Errors);
    }

    /// <summary>Returns a success if there is at least one scope. The errors then only appear in the metrics.</summary>
    public Result<Scopes> ToResult() => Scopes.Count > 0
        ? Result<Scopes>.Success(new Scopes(Scopes))
        : Result<Scopes>.Error(new Exception(string.Join(Environment.NewLine, Errors.Select(static error => $"[{error.Type}:'{error.Message}']"))));
}
