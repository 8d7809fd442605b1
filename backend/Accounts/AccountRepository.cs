using System.Security.Cryptography;
using System.Text;
using Taloran.Shared.Protos;

namespace Taloran.Backend.Accounts;

/// <summary>Creates accounts and opens them by id or access token.</summary>
public sealed class AccountRepository(Economy economy, Random random, TimeProvider clock)
{
    private const int TokenBytes = 32;

    public long Now => clock.GetUtcNow().ToUnixTimeSeconds();

    /// <summary>Creates a random token that nobody can guess.</summary>
    public static string CreateToken() => Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(TokenBytes));

    public static bool Exists(Transaction transaction, string id) => transaction.Read<AccountRecord>(RecordKeys.Account(id)) != null;

    public Account Open(Transaction transaction, string id) =>
        Account.Open(transaction.FindForUpdate<AccountRecord>(RecordKeys.Account(id)) ?? throw ApiException.NotFound("no such player"), economy, random, Now);

    /// <summary>Returns a player's battles. Changes to them are saved.</summary>
    public BattleHistory OpenBattles(Transaction transaction, string id) => new(transaction.GetOrCreate<BattlesRecord>(RecordKeys.Battles(id)), Now);

    /// <summary>Returns a player's battles, read-only.</summary>
    public BattleHistory ReadBattles(Transaction transaction, string id) =>
        new(transaction.Read<BattlesRecord>(RecordKeys.Battles(id)) ?? new BattlesRecord(), Now);

    /// <summary>Returns the player of an account, read-only. This avoids copying the whole account.</summary>
    public static Player ReadPlayer(Transaction transaction, string id) =>
        transaction.Read<AccountRecord>(RecordKeys.Account(id))?.State.Player ?? throw ApiException.NotFound("no such player");

    /// <summary>Creates an account and an access token for it.</summary>
    /// <param name="unsupportedCards">Cards that the player's client cannot show.</param>
    public (Account Account, string Token) Create(Transaction transaction, string locale, IReadOnlySet<string>? unsupportedCards = null)
    {
        var token = CreateToken();
        return (Create(transaction, locale, token, unsupportedCards), token);
    }

    /// <summary>Returns the account for an access token, or null if there is none. Throws if the string cannot be a token.</summary>
    public Account? FindByToken(Transaction transaction, string token)
    {
        if (token.Length != 2 * TokenBytes || !token.All(char.IsAsciiHexDigitLower))
            throw ApiException.Unauthorized("unknown token");
        return transaction.Read<OwnerRecord>(RecordKeys.Token(token)) is { } owner ? Open(transaction, owner.Account) : null;
    }

    /// <summary>Creates another access token for an account.</summary>
    public string AddToken(Transaction transaction, string id)
    {
        var token = CreateToken();
        transaction.GetOrCreate<OwnerRecord>(RecordKeys.Token(token)).Account = id;
        return token;
    }

    /// <summary>Creates an account for a given access token.</summary>
    public Account Create(Transaction transaction, string locale, string token, IReadOnlySet<string>? unsupportedCards = null)
    {
        var id = new Guid(SHA256.HashData(Encoding.UTF8.GetBytes("player " + token)).AsSpan(0, 16)).ToString();
        if (Exists(transaction, id))
            throw ApiException.Unauthorized("unknown token");
        transaction.GetOrCreate<OwnerRecord>(RecordKeys.Token(token)).Account = id;
        return Account.Create(transaction.GetOrCreate<AccountRecord>(RecordKeys.Account(id)), id, locale, economy, random, Now, unsupportedCards);
    }
}
