using Taloran.Client.App;

namespace Taloran.Client.Metagame.Model;

/// <summary>The providers of external accounts.</summary>
public enum SyncProviderType
{
    Null = 0,
    Facebook = 1,
    GameCenter = 2,
    GooglePlay = 3,
}

/// <summary>Stores on this device which external accounts the game account is linked to.</summary>
public static class AccountRecovery
{
    private const string GameCenterIdKey = "gameCenterId";
    private const string FacebookIdKey = "facebookId";
    private const string GooglePlayIdKey = "googlePlayId";

    /// <summary>Returns the id of the linked external account, or an empty string if there is none.</summary>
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
