/*
 * Records how each request for scopes ended, in counters that are created once per instance and
 * share a name prefix. ConfigurationManager calls Count for each response before it turns the
 * response into a result. Success, error and fallback describe requests to the service, while
 * failure counts the single errors of any response.
 */
using Orvalis.Platform.Telemetry;

namespace Orvalis.Platform.Configuration;

/// <summary>Counts the results of requests.</summary>
internal sealed class ConfigurationMetrics(IPlatformMetrics metrics)
{
    private readonly ICounter _success = Create(metrics, "success", "fetch scopes successfully");
    private readonly ICounter _error = Create(metrics, "error", "fetch scopes unsuccessfully");
    private readonly ICounter _fallback = Create(metrics, "fallback", "fetch scopes successfully using a fallback configuration provider");
    private readonly ICounter _failure = Create(metrics, "failure", "internal errors by type");

    /// <param name="requested">The number of scopes that were requested from the service, or null if it was not queried.</param>
    public void Count(GetScopesResponse response, int? requested)
    {
        if (requested != null)
        {
            // Success means that the service itself provided everything: with 3 scopes requested
            // and 2 received from it, the request is an error even if the disk cache provided the
            // third.
            if (response.Scopes.Values.Count(static scope => scope.ConfigSource == ConfigSource.Remote) == requested)
                _success.Add(1);
            else
            {
                _error.Add(1);
                // Distinct counts each source once per request, so two scopes from the disk cache
                // add 1 and not 2.
                var sources = response.Scopes.Values.Select(static scope => scope.ConfigSource).Distinct();
                foreach (var source in sources.Where(static source => source != ConfigSource.Remote))
                    _fallback.Add(1, ("provider", source.ToString()));
            }
        }
        // Runs even if the service was not queried, so errors from the other sources are counted
        // too.
        foreach (var error in response.Errors)
            _failure.Add(1, ("error_type", error.Type.ToString()), ("scope", error.ScopeName), ("provider", error.Provider));
    }

    private static ICounter Create(IPlatformMetrics metrics, string name, string description) =>
        metrics.CreateCounter($"orvalis.platform.sdk.configuration.manager.{name}", $"Configuration Manager SDK Counter: {description}");
}
