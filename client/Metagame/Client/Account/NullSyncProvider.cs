namespace Taloran.Client.Metagame.Client.Account;

/// <summary>Null object for external accounts that this game does not support.</summary>
public sealed class NullSyncProvider : ISyncProvider
{
    public bool IsEnabled => false;

    public bool IsLogged => false;

    public string UserId => "";

    public void Login(Action success, Action failure)
    {
    }

    public void Logout()
    {
    }

    public void GetPlayer(Action<PlayerRecoveryInfo> success, Action failure)
    {
    }

    public void SyncPlayer(Action success, Action failure)
    {
    }
}
