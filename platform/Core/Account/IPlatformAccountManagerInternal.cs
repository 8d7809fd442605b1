namespace Orvalis.Platform.Account;

public enum AuthenticationStatus
{
    Unauthenticated,
    Authenticating,
    Authenticated,
}

/// <summary>The account as the platform's services wait for it: each attempt to sign in ends with one of the two outcome events.</summary>
internal interface IPlatformAccountManagerInternal : IPlatformAccountManager
{
    event Action OnAuthenticated;

    event Action<PlatformAccountError> OnFailedToAuthenticate;

    /// <summary>Raised with the account whenever <see cref="IPlatformAccountManager.CreateOrAuthenticate"/> got it, before anybody else hears of it.</summary>
    event Action<PlayerAccount> OnPlayerAccountDataReceived;

    AuthenticationStatus AuthenticationStatus { get; }

    /// <summary>The account that was signed in during this session.</summary>
    PlayerAccount? Account { get; }
}
