using System.Collections.Specialized;

namespace Orvalis.Platform.Configuration;

/// <summary>Options for requesting scopes.</summary>
/// <param name="TimeoutInSeconds">How long to wait for the service. Replaces <see cref="ConfigurationOptions.DefaultTimeoutInSeconds"/>.</param>
public sealed record GetScopesArguments(CancellationToken CancellationToken = default, int? TimeoutInSeconds = null)
{
    /// <summary>Additional criteria that the service can use to choose the configuration.</summary>
    public NameValueCollection? AppFilters { get; init; }

    /// <summary>Whether to keep the service's response out of the cache on the disk.</summary>
    public bool SaveInDiskDisabled { get; init; }
}
