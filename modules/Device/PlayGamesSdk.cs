using Engine;

namespace Qel.Modules.Device;

/// <summary>Simulates the phone's games account. Players can sign in if <see cref="TestUser"/> is set.</summary>
public sealed class PlayGamesSdk
{
    private readonly EngineHost _host = EngineHost.Current ?? throw new InvalidOperationException("The SDK needs a current host.");

    /// <summary>The user who signs in, or null to reject all logins.</summary>
    public PlayGamesUser? TestUser { get; set; }

    public PlayGamesUser? LocalUser { get; private set; }

    /// <param name="callback">Receives whether the player has signed in, and the reason if they have not.</param>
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
