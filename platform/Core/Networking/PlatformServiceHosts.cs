namespace Orvalis.Platform.Networking;

internal static class PlatformServiceHosts
{
    public const string AudienceHost = "audiences.orvalis.example";
    public const string StagingAudienceHost = "audiences-staging.orvalis.example";
    public const string AuthenticationHost = "accounts.orvalis.example";
    public const string ClanRecommendationHost = "clan-recommendations.orvalis.example";
    public const string ClansHost = "clans.orvalis.example";
    public const string CloudSaveHost = "cloud-save.orvalis.example";
    public const string ConfigurationHost = "configuration.orvalis.example";
    public const string DeepLinkHost = "links.orvalis.example";
    public const string ExperimentsHost = "experiments.orvalis.example";
    public const string FriendsHost = "friends.orvalis.example";
    public const string LeaderboardsHost = "leaderboards.orvalis.example";
    public const string RemoteLoggingHost = "logs.orvalis.example";
    public const string StoreHost = "store.orvalis.example";
    public const string TelemetryHost = "metrics.orvalis.example";
    public const string UserReportHost = "reports.orvalis.example";
    public const string WalletHost = "wallet.orvalis.example";

    /// <summary>Allow-list: only these hosts receive the platform's headers, which contain the player's ID and token.</summary>
    public static readonly IReadOnlySet<string> Hosts = new HashSet<string>
    {
        AudienceHost,
        AuthenticationHost,
        ClansHost,
        CloudSaveHost,
        ConfigurationHost,
        DeepLinkHost,
        FriendsHost,
        LeaderboardsHost,
        RemoteLoggingHost,
        StoreHost,
        UserReportHost,
        WalletHost,
    };
}
