namespace Orvalis.Platform.Configuration;

/// <summary>A source of scopes.</summary>
internal interface IConfigurationProvider
{
    ConfigSource ConfigSource { get; }

    /// <summary>Answers each scope or an error about it; whatever goes wrong is told in the response.</summary>
    Task<GetScopesResponse> GetScopes(IReadOnlyList<string> scopes, GetScopesArguments args);
}
