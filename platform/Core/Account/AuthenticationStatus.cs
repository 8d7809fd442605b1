namespace Orvalis.Platform.Account;

/// <summary>
/// Whether the player is signed in. Each attempt ends with <see cref="PlatformAccountManager.OnAuthenticated"/> or
/// <see cref="PlatformAccountManager.OnFailedToAuthenticate"/>, unless the platform has been disposed of.
/// </summary>
internal enum AuthenticationStatus
{
    Unauthenticated,
    Authenticating,
    Authenticated,
}
