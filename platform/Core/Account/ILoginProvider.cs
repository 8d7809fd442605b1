namespace Orvalis.Platform.Account;

/// <summary>An identity provider that can vouch for the player.</summary>
internal interface ILoginProvider
{
    /// <summary>The name that the account service knows the provider by.</summary>
    string ProviderName { get; }

    bool IsEnabled { get; }

    bool IsLogged { get; }

    /// <summary>Whether the player's account is bound to the provider, as far as the account service has told.</summary>
    bool IsAssociated { get; set; }

    string? UserId { get; }

    string? UserToken { get; }

    /// <summary>Calls one of the two, once.</summary>
    void Login(Action<PlayerInfoFromProvider> success, Action<string> failure);

    bool Logout();
}

/// <summary>A provider's user and the token that proves it.</summary>
internal sealed record PlayerInfoFromProvider(string Id, string Token)
{
    public override string ToString() => $"PlayerInfoFromProvider {Id}";
}
