namespace Orvalis.Platform.Configuration;

/// <summary>A source of scopes.</summary>
internal interface IConfigurationProvider
{
    ConfigSource ConfigSource { get; }

    /// <summary>Returns the scopes that the source has. Errors are part of the response.</summary>
    Task<GetScopesResponse> GetScopes(IReadOnlyList<string> scopes, GetScopesArguments args);
}
