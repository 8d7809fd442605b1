namespace Orvalis.Platform.Account.Providers;

/// <summary>A Facebook account for automated tests. It only exists if the build specifies one.</summary>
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
