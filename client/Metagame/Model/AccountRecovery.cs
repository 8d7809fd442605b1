using Taloran.Client.App;

namespace Taloran.Client.Metagame.Model;

/// <summary>Who vouches for a player on another device.</summary>
public enum SyncProviderType
{
    Null = 0,
    Facebook = 1,
    GameCenter = 2,
    GooglePlay = 3,
}

/// <summary>Remembers on this device which logins the account is linked to.</summary>
public static class AccountRecovery
{
    private const string GameCenterIdKey = "gameCenterId";
    private const string FacebookIdKey = "facebookId";
    private const string GooglePlayIdKey = "googlePlayId";

    /// <summary>The id of the login, empty when there is none.</summary>
    public static string GetSyncProviderId(SyncProviderType provider) => GetKey(provider) is { } key ? AccountPrefs.GetString(key) : "";

    public static void SetSyncProviderId(SyncProviderType provider, string id)
    {
        if (GetKey(provider) is not { } key)
            return;
        AccountPrefs.SetString(key, id);
        AccountPrefs.Save();
    }

    public static bool HasSyncProviderIdForProvider(SyncProviderType provider) => GetSyncProviderId(provider).Length > 0;

    private static string? GetKey(SyncProviderType provider) => provider switch
    {
        SyncProviderType.Facebook => FacebookIdKey,
        SyncProviderType.GameCenter => GameCenterIdKey,
        SyncProviderType.GooglePlay => GooglePlayIdKey,
        _ => null,
    };
}
