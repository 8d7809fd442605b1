/*
 * Holds the names under which the platform reports its metrics, its timestamp format and the path
 * of its content folder. The metric names are compile-time constants built on one private prefix,
 * so a change to that prefix renames them all together. The platform builder uses two of them, for
 * the time that a build takes and for the duration of network requests.
 */
using Engine;

namespace Orvalis.Platform.Utilities;

public static class PlatformConstants
{
    /// <summary>The format of the platform's timestamps, which are in UTC.</summary>
    public const string ISODateFormat = "yyyy-MM-ddTHH:mm:ssZ";

    public const string DefaultMetricRequestDuration = Metrics + "networking.request_duration";
    public const string DefaultMetricBuildTime = Metrics + "build_time";
    public const string AccountsCreatedMetricName = Metrics + "account_manager.authentication.accounts_created";
    public const string AccountCreationFailuresMetricName = Metrics + "account_manager.authentication.account_creation_failures";
    public const string AccountsAuthenticatedMetricName = Metrics + "account_manager.authentication.accounts_authenticated";
    public const string AccountAuthenticationFailuresMetricName = Metrics + "account_manager.authentication.account_authentication_failures";
    public const string AssociatedProvidersMetricName = Metrics + "account_manager.associated_providers";
    public const string ProviderAssociationFailuresMetricName = Metrics + "account_manager.provider_association_failures";
    public const string RecoveredAccountsMetricName = Metrics + "account_manager.accounts_recovered";
    public const string AccountRecoveryFailuresMetricName = Metrics + "account_manager.account_recovery_failures";
    public const string MetagameRequestDurationMetricName = Metrics + "metagame.request_duration";
    public const string MetagameDisconnectionsMetricName = Metrics + "metagame.disconnections";

    /// <summary>
    /// Ends with a dot because the names are appended without a separator: with build_time it gives
    /// orvalis.platform.sdk.build_time.
    /// </summary>
    private const string Metrics = "orvalis.platform.sdk.";

    /// <summary>The platform's folder in the game's content.</summary>
    public static string PlatformAssetsPath => Path.Combine(ContentFolder.Path, "OrvalisPlatformSDK");
}
