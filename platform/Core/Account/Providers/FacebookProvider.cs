/*
 * Adapts the Facebook SDK to the login provider interface. The constructor starts the SDK through
 * the bootstrap, and the rest of the setup waits for its callback. Login state, user ID and token
 * are read from the SDK at each access, so no copy here can become outdated. Login reuses the
 * SDK's current token if there is one and otherwise asks the player for permissions.
 */
using Engine.Loop;
using Orvalis.Platform.UserAcquisition;
using Qel.Modules.Device;

namespace Orvalis.Platform.Account.Providers;

internal sealed class FacebookProvider : ILoginProvider
{
    private const string Cancelled = "Login process was cancelled";

    private static readonly string[] DefaultPermissions = ["public_profile", "email", "user_friends"];

    private readonly FacebookSdk _sdk;
    private readonly IPlatformLogger _logger;

    public FacebookProvider(FacebookSdk sdk, IFacebook bootstrap, ITrackingTransparency trackingTransparency, IPlatformLogger logger, Action? initialized)
    {
        _sdk = sdk;
        _logger = logger;
        bootstrap.Init(() =>
        {
            sdk.ActivateApp();
            // Subscribes only once the SDK is initialized. Any status other than Granted turns
            // advertiser tracking off.
            trackingTransparency.OnStatusResolved += status => sdk.AdvertiserTrackingEnabled = status == TrackingTransparencyStatus.Granted;
            initialized.Raise();
        }, null);
    }

    public string ProviderName => "facebook";

    public bool IsEnabled => true;

    public bool IsLogged => _sdk.IsLoggedIn;

    public bool IsAssociated { get; set; }

    public string? UserId => _sdk.CurrentAccessToken?.UserId;

    public string? UserToken => _sdk.CurrentAccessToken?.TokenString;

    public void Login(Action<PlayerInfoFromProvider> success, Action<string> failure)
    {
        if (_sdk.CurrentAccessToken is { } currentToken)
        {
            success(new PlayerInfoFromProvider(currentToken.UserId, currentToken.TokenString));
            return;
        }
        _sdk.LogInWithReadPermissions(DefaultPermissions, result =>
        {
            // The order of the cases matters. An explicit error wins, a missing token without an
            // error counts as a cancellation, and only then are the token's fields checked. For
            // example, an empty Error with a blank UserId gives "UserID was null". The last case
            // therefore guarantees a token with both values, which the ! in the success call
            // relies on.
            var (error, details) = result switch
            {
                { Error.Length: > 0 } => (result.Error, $". Error message: {result.Error}"),
                { AccessToken: null } => (Cancelled, ""),
                { AccessToken: var token } when string.IsNullOrWhiteSpace(token.TokenString) => ("Token was null", ", token was null."),
                { AccessToken: var token } when string.IsNullOrWhiteSpace(token.UserId) => ("UserID was null", ", UserID was null."),
                _ => (null, ""),
            };
            if (error != null)
            {
                // A cancellation is the player's choice, so it is logged for debugging only, but
                // the caller still gets it as a failure.
                if (error == Cancelled)
                    _logger.LogDebug($"[AccountManager] {nameof(FacebookProvider)}: {error}");
                else
                    _logger.LogError($"[AccountManager] {nameof(FacebookProvider)}: Failed to login on Facebook{details}");
                failure(error);
                return;
            }
            _logger.LogDebug($"[AccountManager] {nameof(FacebookProvider)}: Successfully logged in to Facebook");
            success(new PlayerInfoFromProvider(result.AccessToken!.UserId, result.AccessToken.TokenString));
        });
    }

    public bool Logout()
    {
        _sdk.LogOut();
        return true;
    }
}
