using System.Globalization;
using Orvalis.Platform.Telemetry;
using Orvalis.Platform.Utilities;

namespace Orvalis.Platform.Account;

internal sealed class AccountMetrics(IPlatformMetrics metrics)
{
    public Outcome Creation { get; } = new(
        Create(metrics, PlatformConstants.AccountsCreatedMetricName, "created accounts"),
        Create(metrics, PlatformConstants.AccountCreationFailuresMetricName, "account creation failures"),
        "status_code");

    public Outcome Authentication { get; } = new(
        Create(metrics, PlatformConstants.AccountsAuthenticatedMetricName, "authenticated accounts"),
        Create(metrics, PlatformConstants.AccountAuthenticationFailuresMetricName, "account authentication failures"),
        "status_code");

    public Outcome Association { get; } = new(
        Create(metrics, PlatformConstants.AssociatedProvidersMetricName, "associated accounts for each provider"),
        Create(metrics, PlatformConstants.ProviderAssociationFailuresMetricName, "account association failures for each provider"),
        "error_code");

    public Outcome Recovery { get; } = new(
        Create(metrics, PlatformConstants.RecoveredAccountsMetricName, "recovered accounts for each provider"),
        Create(metrics, PlatformConstants.AccountRecoveryFailuresMetricName, "account recovery failures for each provider"),
        "error_code");

    private static ICounter Create(IPlatformMetrics metrics, string name, string description) =>
        metrics.CreateCounter(name, $"Account Manager SDK {description}", "");

    /// <summary>Counts the successes and the failures of one operation.</summary>
    internal sealed class Outcome(ICounter successes, ICounter failures, string codeTag)
    {
        public void Succeed(ProviderType? provider = null) => successes.Add(1, Tags(provider));

        public void Fail(int code, ProviderType? provider = null) =>
            failures.Add(1, [.. Tags(provider), (codeTag, code.ToString(CultureInfo.InvariantCulture))]);

        private static (string, string)[] Tags(ProviderType? provider) => provider is { } type ? [("provider", type.ToCanonicalString())] : [];
    }
}
