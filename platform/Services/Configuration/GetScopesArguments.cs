using System.Collections.Specialized;

namespace Orvalis.Platform.Configuration;

/// <summary>How to fetch scopes.</summary>
/// <param name="TimeoutInSeconds">How long to wait for the service; without it the configuration's own time-out holds.</param>
public sealed record GetScopesArguments(CancellationToken CancellationToken = default, int? TimeoutInSeconds = null)
{
    /// <summary>Further facts that the service may choose by.</summary>
    public NameValueCollection? AppFilters { get; init; }

    /// <summary>Whether to leave what is kept on disk as it is.</summary>
    public bool SaveInDiskDisabled { get; init; }
}
