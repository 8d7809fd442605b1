using Engine;
using Orvalis.Platform.Persistence;

namespace Orvalis.Platform.Account.Providers;

/// <summary>
/// Lets developers log in with any email address. The address proves nothing, so servers also check the build's token. Only
/// development servers accept logins without a token.
/// </summary>
internal sealed class DummyProvider(EngineHost host, FilePersistency file) : ILoginProvider
{
    private const string NoToken = "none";

    private PlayerInfoFromProvider? _player = file.Read<PlayerInfoFromProvider>();
    private DummyProviderLoginPopup? _popup;

    public string ProviderName => ProviderType.Dummy.ToCanonicalString();

    public bool IsEnabled => true;

    public bool IsLogged => _player != null;

    public bool IsAssociated { get; set; }

    public string? UserId => _player?.Id;

    public string? UserToken => BuildSettings.DummyToken ?? NoToken;

    public void Login(Action<PlayerInfoFromProvider> success, Action<string> failure)
    {
        if (_player != null)
        {
            success(_player);
            return;
        }
        if (_popup != null)
        {
            failure("Already waiting for a login response");
            return;
        }
        _popup = DummyProviderLoginPopup.Present(host, "Dummy Email", address =>
        {
            _popup = null;
            if (address == null)
            {
                failure("Canceled");
                return;
            }
            _player = new PlayerInfoFromProvider(address, UserToken!);
            // Does not store the token, which belongs to the build.
            file.Write(_player with { Token = "" });
            success(_player);
        });
    }

    public bool Logout()
    {
        file.Delete();
        _player = null;
        return true;
    }
}
