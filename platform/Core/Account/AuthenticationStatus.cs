namespace Orvalis.Platform.Account;

/// <summary>Whether the player is signed in; each attempt ends with one of the account manager's two outcome events.</summary>
internal enum AuthenticationStatus
{
    Unauthenticated,
    Authenticating,
    Authenticated,
}
