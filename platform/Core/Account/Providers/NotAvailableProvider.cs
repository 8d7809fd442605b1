/*
 * Fills the table of login providers for types such as Game Center, so that callers need no
 * special case: it reports itself as disabled and logged out.
 */
namespace Orvalis.Platform.Account.Providers;

/// <summary>Null object for a provider that only exists on other systems.</summary>
internal sealed class NotAvailableProvider(ProviderType type, IPlatformLogger logger) : ILoginProvider
{
    public string ProviderName => type.ToCanonicalString();

    public bool IsEnabled => false;

    public bool IsLogged => false;

    public bool IsAssociated { get; set; }

    public string? UserId => null;

    public string? UserToken => null;

    /// <summary>
    /// Calls failure before it returns and never calls success, so callers must be ready for a
    /// synchronous answer.
    /// </summary>
    public void Login(Action<PlayerInfoFromProvider> success, Action<string> failure)
    {
        LogNotAvailable();
        failure("Login not available for the current platform");
    }

    public bool Logout()
    {
        LogNotAvailable();
        return false;
    }

    private void LogNotAvailable() => logger.LogError($"[AccountManager] {type}Provider: Not available for the current platform");
}
