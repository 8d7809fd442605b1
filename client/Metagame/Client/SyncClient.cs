using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Client.Account;
using Taloran.Client.Metagame.Model;

namespace Taloran.Client.Metagame.Client;

/// <summary>Links the game account to an external account so that players can use the game account on other devices.</summary>
/// <param name="restartCallback">Restarts the game. Takes the reason.</param>
public sealed class SyncClient(MetagameClientQueue queue, PlayerCache playerCache, Action<string> restartCallback)
{
    private readonly Dictionary<SyncProviderType, ISyncProvider> _providers = new() { [SyncProviderType.Facebook] = new FacebookSyncProvider(queue) };

    public ISyncProvider Get(SyncProviderType provider) => _providers.GetValueOrDefault(provider) ?? new NullSyncProvider();

    /// <summary>Whether the player is logged in with the external account to which the game account is linked.</summary>
    public bool IsSynced(SyncProviderType provider) =>
        AccountRecovery.GetSyncProviderId(provider) is { Length: > 0 } linked && Get(provider).UserId == linked;

    public void Login(SyncProviderType provider, Action success, Action failure) => Get(provider).Login(success, failure);

    /// <summary>Logs the player out of the external account. The link remains.</summary>
    public void Logout(SyncProviderType provider) => Get(provider).Logout();

    /// <summary>
    /// Links the current game account to the external account. If that is already linked to another game account, players choose which
    /// one to keep.
    /// </summary>
    /// <param name="conflict">Called with the other game account. <see cref="RecoverAccountAfterConflict"/> switches to it.</param>
    public void SyncAccount(SyncProviderType provider, Action success, Action<PlayerRecoveryInfo> conflict, Action failure)
    {
        var account = Get(provider);
        account.SyncPlayer(
            Finish,
            () =>
            {
                if (!account.IsLogged)
                {
                    failure();
                    return;
                }
                account.GetPlayer(
                    info =>
                    {
                        // The accounts are already linked if an earlier request succeeded but its response was lost.
                        if (IsSynced(provider) || info.Id == playerCache.PublicId)
                            Finish();
                        else
                            conflict(info);
                    },
                    () =>
                    {
                        // Logs out because the token may have expired. The next attempt then requests a new one.
                        account.Logout();
                        failure();
                    });
            });

        void Finish()
        {
            AccountRecovery.SetSyncProviderId(provider, account.UserId);
            success();
        }
    }

    /// <summary>Switches to another game account, which restarts the game.</summary>
    public void RecoverAccountAfterConflict(PlayerRecoveryInfo info, SyncProviderType provider)
    {
        AccountRecovery.SetSyncProviderId(provider, Get(provider).UserId);
        playerCache.Player.Save(info.AccessToken, info.Id);
        restartCallback("RecoverAccount");
    }
}
