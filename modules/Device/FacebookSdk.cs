using Engine;
using Engine.Loop;

namespace Qel.Modules.Device;

/// <summary>Simulates the social-login SDK. <see cref="Ask"/> decides who signs in.</summary>
public sealed class FacebookSdk
{
    private const string UserKey = "facebookUser";
    private const string TokenKey = "facebookToken";

    private readonly EngineHost _host = EngineHost.Current ?? throw new InvalidOperationException("The SDK needs a current host.");

    /// <summary>The id of the app for which players sign in. On a phone, the SDK does not work without one.</summary>
    public string AppId { get; set; } = "";

    /// <summary>Shows the login dialog. While this is null, every login fails.</summary>
    public Func<Task<FacebookLoginResult>>? Ask { get; set; }

    public bool IsInitialized { get; private set; }

    public bool IsLoggedIn => CurrentAccessToken != null;

    /// <summary>The player who is signed in, or null. They stay signed in after a restart of the game.</summary>
    public FacebookToken? CurrentAccessToken
    {
        get => _host.Preferences.Get(UserKey) is { Length: > 0 } user ? new FacebookToken(user, _host.Preferences.Get(TokenKey), user) : null;
        private set
        {
            _host.Preferences.Set(UserKey, value?.UserId ?? "");
            _host.Preferences.Set(TokenKey, value?.TokenString ?? "");
            _host.Preferences.Save();
        }
    }

    /// <summary>The id of an anonymous player for attribution services. Always empty on a desktop.</summary>
    public string AnonymousId => "";

    public bool AdvertiserTrackingEnabled { get; set; }

    /// <param name="onHide">Never called on a desktop.</param>
    public void Init(Action onComplete, Action<bool> onHide) => _host.Post(() =>
    {
        IsInitialized = true;
        onComplete();
    });

    /// <summary>Does nothing because activations of the app are not counted on a desktop.</summary>
    public void ActivateApp()
    {
    }

    public void LogInWithReadPermissions(IReadOnlyList<string> permissions, Action<FacebookLoginResult> callback) => _host.Post(() => LogIn(callback).Detach());

    public void LogOut() => CurrentAccessToken = null;

    private async Task LogIn(Action<FacebookLoginResult> callback)
    {
        var failure = new FacebookLoginResult(Ask == null ? "Facebook is not available on this device." : "The login dialog failed.", null);
        var result = await Ask.Ask(failure) ?? new FacebookLoginResult(null, null);
        CurrentAccessToken = result.AccessToken;
        callback(result);
    }
}

public sealed record FacebookToken(string UserId, string TokenString, string Name = "")
{
    public override string ToString() => $"FacebookToken of {UserId}";
}

/// <param name="Error">Why the login failed. If there is neither an error nor a token, the player has cancelled.</param>
public sealed record FacebookLoginResult(string? Error, FacebookToken? AccessToken);
