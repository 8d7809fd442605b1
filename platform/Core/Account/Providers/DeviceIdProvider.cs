namespace Orvalis.Platform.Account.Providers;

/// <summary>Signs a developer's device in as itself. Its id is no secret, so it exists under the same terms as <see cref="DummyProvider"/>.</summary>
/// <param name="token">What servers accept from developers.</param>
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
