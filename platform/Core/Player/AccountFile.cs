using Orvalis.Platform.Persistence;

namespace Orvalis.Platform.Account;

/// <summary>The account that this device signs in with, stored with an encrypted token.</summary>
internal sealed class AccountFile(string folder, ProtectedText protection)
{
    private readonly FilePersistency _file = new(Path.Combine(folder, "platform_account_manager.json"));

    /// <summary>Hears why the account could not be stored.</summary>
    public Action<string>? SaveFailed { get; set; }

    /// <summary>The stored account, or null when there is none that could sign in.</summary>
    public PlayerAccount? Read() =>
        _file.Read<PlayerAccount>() is { CanSignIn: true } stored && protection.TryRead(stored.SecurityToken, out var token)
            ? stored with { SecurityToken = token }
            : null;

    /// <summary>Stores the account. If that fails, it is only good for this run.</summary>
    public void Write(PlayerAccount account) => _file.Write(null, account with { SecurityToken = protection.Protect(account.SecurityToken) }, SaveFailed);

    public void Delete() => _file.Delete();
}
