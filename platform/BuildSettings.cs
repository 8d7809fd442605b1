using Orvalis.Platform.Account;

namespace Orvalis.Platform;

/// <summary>
/// The keys, secrets and developer switches of a build. They come from environment variables and are never part of the
/// program.
/// </summary>
internal static class BuildSettings
{
    /// <summary>
    /// The key (32 bytes) and initialisation vector (16 bytes) of the configuration cache, in Base64. If neither is set, each
    /// install generates its own.
    /// </summary>
    public static (string? Key, string? Vector) ConfigurationSecret => (Read("CONFIGURATION_KEY"), Read("CONFIGURATION_IV"));

    public static string SingularKey(PlatformEnvironment environment) => Read($"SINGULAR_{GetStage(environment)}_KEY") ?? "";

    public static string SingularSecret(PlatformEnvironment environment) => Read($"SINGULAR_{GetStage(environment)}_SECRET") ?? "";

    /// <summary>
    /// The token that lets developers log in with any email address, or with the ID of their device. Null in builds for players.
    /// </summary>
    public static string? DummyToken => Read("DUMMY_TOKEN");

    /// <summary>
    /// The account for automated tests. The environment variable has the format "id:token". Null in builds for players.
    /// </summary>
    public static PlayerInfoFromProvider? TestPlayer => Read("TEST_PLAYER")?.Split(':', 2) is [var id, var token] ? new(id, token) : null;

    /// <summary>
    /// User name and password in Base64, for reporting payments to the store's server in test environments. Null everywhere
    /// else.
    /// </summary>
    public static string? PurchaseWebhookCredential => Read("PURCHASE_WEBHOOK_CREDENTIAL");

    /// <summary>Whether developers may give themselves currencies and subscriptions. False in builds for players.</summary>
    public static bool AllowsCheats => Read("CHEATS") == "1";

    private static string GetStage(PlatformEnvironment environment) => environment == PlatformEnvironment.Production ? "PROD" : "DEV";

    private static string? Read(string name) => Environment.GetEnvironmentVariable($"ORVALIS_{name}");
}
