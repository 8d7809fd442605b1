using Engine;

namespace Qel.Modules.Device;

/// <summary>Stands in for the social-login SDK: a player can sign in once somebody has named a test user.</summary>
public sealed class FacebookSdk
{
    private readonly EngineHost _host = EngineHost.Current ?? throw new InvalidOperationException("The SDK belongs to a host.");

    /// <summary>The app that the SDK signs in for; without one it does not work on a phone either.</summary>
    public string AppId { get; set; } = "";

    /// <summary>Who signs in when asked, or null to refuse.</summary>
    public FacebookToken? TestUser { get; set; }

    public bool IsInitialized { get; private set; }

    public bool IsLoggedIn => CurrentAccessToken != null;

    public FacebookToken? CurrentAccessToken { get; private set; }

    /// <summary>The id that attribution services know an unnamed player by.</summary>
    public string AnonymousId => "";

    public bool AdvertiserTrackingEnabled { get; set; }

    /// <param name="onHide">Never called here, where nothing covers the game.</param>
    public void Init(Action onComplete, Action<bool> onHide) => _host.Post(() =>
    {
        IsInitialized = true;
        onComplete();
    });

    /// <summary>Tells that the player has opened the game; nobody here counts how often.</summary>
    public void ActivateApp()
    {
    }

    public void LogInWithReadPermissions(IReadOnlyList<string> permissions, Action<FacebookLoginResult> callback) => _host.Post(() =>
    {
        CurrentAccessToken = TestUser;
        callback(TestUser == null ? new FacebookLoginResult("There is no Facebook on this device.", null) : new FacebookLoginResult(null, TestUser));
    });

    public void LogOut() => CurrentAccessToken = null;
}

public sealed record FacebookToken(string UserId, string TokenString, string Name = "")
{
    public override string ToString() => $"FacebookToken of {UserId}";
}

/// <param name="Error">Why nobody signed in; without an error and a token the player changed their mind.</param>
public sealed record FacebookLoginResult(string? Error, FacebookToken? AccessToken);
