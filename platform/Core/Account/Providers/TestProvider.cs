namespace Orvalis.Platform.Account.Providers;

/// <summary>A social-login account for tests, which a build must be given to have one.</summary>
internal sealed class TestProvider(PlayerInfoFromProvider player) : ILoginProvider
{
    public string ProviderName => "facebook";

    public bool IsEnabled => true;

    public bool IsLogged => true;

    public bool IsAssociated { get; set; }

    public string? UserId => player.Id;

    public string? UserToken => player.Token;

    public void Login(Action<PlayerInfoFromProvider> success, Action<string> failure) => success(player);

    public bool Logout() => true;
}
