using Orvalis.Platform.Account;

namespace Orvalis.Platform;

/// <summary>The keys, secrets and developer switches of a build. They come from the environment and are never written into the program.</summary>
internal static class BuildSettings
{
    /// <summary>Key (32 bytes) and initialisation vector (16) of the configuration cache, each in Base64; without them every install makes its own.</summary>
    public static (string? Key, string? Vector) ConfigurationSecret => (Read("CONFIGURATION_KEY"), Read("CONFIGURATION_IV"));

    public static string SingularKey(PlatformEnvironment environment) => Read($"SINGULAR_{GetStage(environment)}_KEY") ?? "";

    public static string SingularSecret(PlatformEnvironment environment) => Read($"SINGULAR_{GetStage(environment)}_SECRET") ?? "";

    /// <summary>Lets developers sign in under any name; null in every build that players get.</summary>
    public static string? DummyToken => Read("DUMMY_TOKEN");

    /// <summary>The account that tests sign in with, as "id:token"; null in every build that players get.</summary>
    public static PlayerInfoFromProvider? TestPlayer => Read("TEST_PLAYER")?.Split(':', 2) is [var id, var token] ? new(id, token) : null;

    /// <summary>User and password, in Base64, for telling the store's server of payments in test environments; null everywhere else.</summary>
    public static string? PurchaseWebhookCredential => Read("PURCHASE_WEBHOOK_CREDENTIAL");

    /// <summary>Whether developers may give themselves currencies and subscriptions; never in a build that players get.</summary>
    public static bool AllowsCheats => Read("CHEATS") == "1";

    private static string GetStage(PlatformEnvironment environment) => environment == PlatformEnvironment.Production ? "PROD" : "DEV";

    private static string? Read(string name) => Environment.GetEnvironmentVariable($"ORVALIS_{name}");
}
