using Engine;
using Orvalis.Platform.Persistence;

namespace Orvalis.Platform.Account.Providers;

/// <summary>
/// Lets developers sign in as anybody whose e-mail address they type. It proves nothing, so it only works in builds that
/// were given a token for it, at servers that accept that token.
/// </summary>
internal sealed class DummyProvider(EngineHost host, FilePersistency file) : ILoginProvider
{
    private PlayerInfoFromProvider? _bound = file.Read<PlayerInfoFromProvider>();
    private DummyProviderLoginPopup? _popup;

    public string ProviderName => ProviderType.Dummy.ToCanonicalString();

    public bool IsEnabled => BuildSettings.DummyToken != null;

    public bool IsLogged => IsEnabled && _bound != null;

    public bool IsAssociated { get; set; }

    public bool IsWaitingLoginResponse => _popup != null;

    public string? UserId => _bound?.Id;

    public string? UserToken => BuildSettings.DummyToken;

    public void Login(Action<PlayerInfoFromProvider> success, Action<string> failure)
    {
        if (BuildSettings.DummyToken is not { } token)
        {
            failure("Login not available for the current platform");
            return;
        }
        if (_bound != null)
        {
            success(_bound);
            return;
        }
        if (_popup != null)
        {
            failure("Waiting for a login response already");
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
            _bound = new PlayerInfoFromProvider(address, token);
            file.Write(new { _bound.Id });
            success(_bound);
        });
    }

    public bool Logout()
    {
        file.Delete();
        _bound = null;
        return true;
    }
}
