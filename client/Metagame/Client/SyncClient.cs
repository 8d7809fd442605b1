using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Client.Account;
using Taloran.Client.Metagame.Model;

namespace Taloran.Client.Metagame.Client;

/// <summary>Links the player's account to one elsewhere, so that they can take it over on another device.</summary>
/// <param name="restartCallback">Starts the game anew, for a reason.</param>
public sealed class SyncClient(MetagameClientQueue queue, PlayerCache playerCache, Action<string> restartCallback)
{
    private readonly Dictionary<SyncProviderType, ISyncProvider> _providers = new() { [SyncProviderType.Facebook] = new FacebookSyncProvider(queue) };

    public ISyncProvider Get(SyncProviderType provider) => _providers.GetValueOrDefault(provider) ?? new NullSyncProvider();

    /// <summary>Whether the player is logged in with the account that this device is linked to.</summary>
    public bool IsSynced(SyncProviderType provider) =>
        AccountRecovery.GetSyncProviderId(provider) is { Length: > 0 } linked && Get(provider).UserId == linked;

    public void Login(SyncProviderType provider, Action success, Action failure) => Get(provider).Login(success, failure);

    /// <summary>Logs the player out there; the link stays.</summary>
    public void Logout(SyncProviderType provider) => Get(provider).Logout();

    /// <summary>Links the present account. When the player has linked another one before, they are asked which to keep.</summary>
    /// <param name="conflict">Called with that other account; <see cref="RecoverAccountAfterConflict"/> takes it over.</param>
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
                        // Idempotent: the link may stand already, when only its answer got lost.
                        if (IsSynced(provider) || info.Id == playerCache.PublicId)
                            Finish();
                        else
                            conflict(info);
                    },
                    () =>
                    {
                        // Forgets the login, whose token may have expired: the next try asks for a new one.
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

    /// <summary>Goes on with another account, which starts the game anew.</summary>
    public void RecoverAccountAfterConflict(PlayerRecoveryInfo info, SyncProviderType provider)
    {
        AccountRecovery.SetSyncProviderId(provider, Get(provider).UserId);
        playerCache.Player.Save(info.AccessToken, info.Id);
        restartCallback("RecoverAccount");
    }
}
