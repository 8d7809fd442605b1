using Engine;
using Engine.Loop;

namespace Qel.Modules.Device;

/// <summary>A stand-in for the social-login SDK: whoever runs the game says who signs in.</summary>
public sealed class FacebookSdk
{
    private const string UserKey = "facebookUser";
    private const string TokenKey = "facebookToken";

    private readonly EngineHost _host = EngineHost.Current ?? throw new InvalidOperationException("The SDK belongs to a host.");

    /// <summary>The app that the SDK signs in for; without one it does not work on a phone either.</summary>
    public string AppId { get; set; } = "";

    /// <summary>Asks the player who signs in; without it nobody can.</summary>
    public Func<Task<FacebookLoginResult>>? Ask { get; set; }

    public bool IsInitialized { get; private set; }

    public bool IsLoggedIn => CurrentAccessToken != null;

    /// <summary>Who signed in last. They stay so when the game is started again.</summary>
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

    /// <summary>The id that attribution services know an unnamed player by.</summary>
    public string AnonymousId => "";

    public bool AdvertiserTrackingEnabled { get; set; }

    /// <param name="onHide">Never called here, where nothing covers the game.</param>
    public void Init(Action onComplete, Action<bool> onHide) => _host.Post(() =>
    {
        IsInitialized = true;
        onComplete();
    });

    /// <summary>Does nothing, as openings of the game are not counted here.</summary>
    public void ActivateApp()
    {
    }

    public void LogInWithReadPermissions(IReadOnlyList<string> permissions, Action<FacebookLoginResult> callback) => _host.Post(() => LogIn(callback).Detach());

    public void LogOut() => CurrentAccessToken = null;

    private async Task LogIn(Action<FacebookLoginResult> callback)
    {
        var result = await Ask.Ask(new FacebookLoginResult(Ask == null ? "There is no Facebook on this device." : "The login dialog has failed.", null)) ?? new FacebookLoginResult(null, null);
        CurrentAccessToken = result.AccessToken;
        callback(result);
    }
}

public sealed record FacebookToken(string UserId, string TokenString, string Name = "")
{
    public override string ToString() => $"FacebookToken of {UserId}";
}

/// <param name="Error">Why nobody signed in; without an error and a token the player changed their mind.</param>
public sealed record FacebookLoginResult(string? Error, FacebookToken? AccessToken);
