using Orvalis.Platform.Persistence;

namespace Orvalis.Platform.Account;

/// <summary>The account that this device signs in with, stored with an encrypted token.</summary>
internal sealed class AccountFile(string folder, ProtectedText protection)
{
    private readonly FilePersistency _file = new(Path.Combine(folder, "platform_account_manager.json"));

    /// <summary>Receives the error if writing the account fails.</summary>
    public Action<string>? SaveFailed { get; set; }

    /// <summary>Returns the stored account, or null if there is none that could sign in.</summary>
    public PlayerAccount? Read() =>
        _file.Read<PlayerAccount>() is { CanSignIn: true } stored && protection.TryRead(stored.SecurityToken, out var token)
            ? stored with { SecurityToken = token }
            : null;

    /// <summary>Stores the account. If that fails, this device can only use it until the game closes.</summary>
    public void Write(PlayerAccount account) => _file.Write(null, account with { SecurityToken = protection.Protect(account.SecurityToken) }, SaveFailed);

    public void Delete() => _file.Delete();
}
