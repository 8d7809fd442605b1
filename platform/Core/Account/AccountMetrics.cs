using System.Globalization;
using Orvalis.Platform.Telemetry;

namespace Orvalis.Platform.Account;

/// <summary>Metrics of account operations.</summary>
internal sealed class AccountMetrics(IPlatformMetrics metrics)
{
    public Outcome Creation { get; } = new(
        Create(metrics, "authentication.accounts_created", "created accounts"),
        Create(metrics, "authentication.account_creation_failures", "account creation failures"),
        "status_code");

    public Outcome Authentication { get; } = new(
        Create(metrics, "authentication.accounts_authenticated", "authenticated accounts"),
        Create(metrics, "authentication.account_authentication_failures", "account authentication failures"),
        "status_code");

    public Outcome Association { get; } = new(
        Create(metrics, "associated_providers", "associated accounts for each provider"),
        Create(metrics, "provider_association_failures", "account association failures for each provider"),
        "error_code");

    public Outcome Recovery { get; } = new(
        Create(metrics, "accounts_recovered", "recovered accounts for each provider"),
        Create(metrics, "account_recovery_failures", "account recovery failures for each provider"),
        "error_code");

    private static ICounter Create(IPlatformMetrics metrics, string name, string description) =>
        metrics.CreateCounter($"orvalis.platform.sdk.account_manager.{name}", $"Account Manager SDK {description}", "");

    /// <summary>One counter for the successes of something and one for its failures.</summary>
    internal sealed class Outcome(ICounter successes, ICounter failures, string codeTag)
    {
        public void Succeed(ProviderType? provider = null) => successes.Add(1, Tags(provider));

        public void Fail(int code, ProviderType? provider = null) =>
            failures.Add(1, [.. Tags(provider), (codeTag, code.ToString(CultureInfo.InvariantCulture))]);

        private static (string, string)[] Tags(ProviderType? provider) => provider is { } type ? [("provider", type.ToCanonicalString())] : [];
    }
}
