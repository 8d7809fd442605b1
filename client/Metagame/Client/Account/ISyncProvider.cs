namespace Taloran.Client.Metagame.Client.Account;

/// <summary>An external account that lets players use their game account on another device.</summary>
public interface ISyncProvider
{
    bool IsEnabled { get; }

    bool IsLogged { get; }

    /// <summary>The id of the player's external account, or an empty string if nobody is logged in.</summary>
    string UserId { get; }

    void Login(Action success, Action failure);

    void Logout();

    /// <summary>Requests the game account that is linked to the player's external account.</summary>
    void GetPlayer(Action<PlayerRecoveryInfo> success, Action failure);

    /// <summary>Links the current game account to the player's external account.</summary>
    void SyncPlayer(Action success, Action failure);
}

/// <summary>A game account to which the player can switch.</summary>
public sealed record PlayerRecoveryInfo(string AccessToken, string Name, int Experience, string Id)
{
    public override string ToString() => $"Account of {Name} ({Id})";
}
