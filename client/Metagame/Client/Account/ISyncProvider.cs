namespace Taloran.Client.Metagame.Client.Account;

/// <summary>An account elsewhere by which players get their game account back on another device.</summary>
public interface ISyncProvider
{
    bool IsEnabled { get; }

    bool IsLogged { get; }

    /// <summary>The player's id there, empty while nobody is logged in.</summary>
    string UserId { get; }

    void Login(Action success, Action failure);

    void Logout();

    /// <summary>Asks for the game account that is linked to the player's account there.</summary>
    void GetPlayer(Action<PlayerRecoveryInfo> success, Action failure);

    /// <summary>Links the present game account to the player's account there.</summary>
    void SyncPlayer(Action success, Action failure);
}

/// <summary>A game account that can be taken over.</summary>
public sealed record PlayerRecoveryInfo(string AccessToken, string Name, int Experience, string Id)
{
    public override string ToString() => $"Account of {Name} ({Id})";
}
