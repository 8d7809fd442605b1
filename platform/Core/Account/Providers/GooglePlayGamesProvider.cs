/*
 * Wraps the Play Games SDK as a login provider, reading the signed-in user from the SDK at each
 * access instead of keeping a copy.
 */
using Qel.Modules.Device;

namespace Orvalis.Platform.Account.Providers;

/// <summary>The phone's Google Play Games account. The account service identifies it by the email address.</summary>
internal sealed class GooglePlayGamesProvider(PlayGamesSdk sdk, IPlatformLogger logger) : ILoginProvider
{
    public string ProviderName => "googleplay";

    public bool IsEnabled => true;

    public bool IsLogged => sdk.LocalUser != null;

    public bool IsAssociated { get; set; }

    public string? UserId => sdk.LocalUser?.Email;

    public string? UserToken => sdk.LocalUser?.IdToken;

    public void Login(Action<PlayerInfoFromProvider> success, Action<string> failure)
    {
        sdk.Authenticate((signedIn, error) =>
        {
            // Success needs both the flag and a local user. If signedIn is true but LocalUser is
            // null, the login still ends in the failure branch.
            if (signedIn && sdk.LocalUser is { } user)
            {
                logger.LogDebug($"[AccountManager] {nameof(GooglePlayGamesProvider)}: Successfully logged to Google Play Games");
                success(new PlayerInfoFromProvider(user.Id, user.IdToken));
                return;
            }
            // Replaces an empty error with a fixed text, so that the log and the caller both get a
            // reason.
            var message = error.Length > 0 ? error : "Authenticate result was false and error message was empty";
            logger.LogError($"[AccountManager] {nameof(GooglePlayGamesProvider)}: Failed to login. Error: {message}");
            failure(message);
        });
    }

    public bool Logout()
    {
        sdk.SignOut();
        return true;
    }
}
