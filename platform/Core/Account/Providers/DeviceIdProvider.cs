namespace Orvalis.Platform.Account.Providers;

/// <summary>Lets developers log in with the ID of their device. The ID is not secret, so a token is required as well.</summary>
/// <param name="token">See <see cref="BuildSettings.DummyToken"/>.</param>
internal sealed class DeviceIdProvider(IPlatformIdentification identification, string token) : ILoginProvider
{
    private PlayerInfoFromProvider? _player;

    public string ProviderName => ProviderType.DeviceId.ToCanonicalString();

    public bool IsEnabled => true;

    public bool IsLogged => _player != null;

    public bool IsAssociated { get; set; }

    public string? UserId => _player?.Id;

    public string? UserToken => _player?.Token;

    public void Login(Action<PlayerInfoFromProvider> success, Action<string> failure) =>
        success(_player = new PlayerInfoFromProvider(identification.DeviceId, token));

    public bool Logout()
    {
        _player = null;
        return true;
    }
}
