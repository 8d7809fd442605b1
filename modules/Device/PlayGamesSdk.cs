using Engine;

namespace Qel.Modules.Device;

/// <summary>Stands in for the phone's games account: a player can sign in once somebody has named a test user.</summary>
public sealed class PlayGamesSdk
{
    private readonly EngineHost _host = EngineHost.Current ?? throw new InvalidOperationException("The SDK belongs to a host.");

    /// <summary>Who signs in when asked, or null to refuse.</summary>
    public PlayGamesUser? TestUser { get; set; }

    public PlayGamesUser? LocalUser { get; private set; }

    /// <param name="callback">Gets whether the player signed in, and if not, why.</param>
    public void Authenticate(Action<bool, string> callback) => _host.Post(() =>
    {
        LocalUser = TestUser;
        callback(LocalUser != null, LocalUser != null ? "" : "There is no games account on this device.");
    });

    public void SignOut() => LocalUser = null;
}

public sealed record PlayGamesUser(string Id, string IdToken, string Email)
{
    public override string ToString() => $"PlayGamesUser {Id}";
}
