namespace Orvalis.Platform.Account;

/// <summary>A login provider, which can prove who the player is.</summary>
internal interface ILoginProvider
{
    /// <summary>The provider's name in the account service.</summary>
    string ProviderName { get; }

    bool IsEnabled { get; }

    bool IsLogged { get; }

    /// <summary>
    /// Whether the player's account is associated with the provider, according to the last response of the account service.
    /// </summary>
    bool IsAssociated { get; set; }

    string? UserId { get; }

    string? UserToken { get; }

    /// <summary>Calls one of the callbacks exactly once.</summary>
    void Login(Action<PlayerInfoFromProvider> success, Action<string> failure);

    bool Logout();
}

/// <summary>A user of a provider, and the token that proves their identity.</summary>
internal sealed record PlayerInfoFromProvider(string Id, string Token)
{
    public override string ToString() => $"PlayerInfoFromProvider {Id}";
}
