using System.Security.Cryptography;
using System.Text;
using Taloran.Shared.Protos;

namespace Taloran.Backend.Accounts;

/// <summary>The repository of accounts.</summary>
public sealed class AccountRepository(Economy economy, Random random, TimeProvider clock)
{
    private const int TokenBytes = 32;

    public long Now => clock.GetUtcNow().ToUnixTimeSeconds();

    /// <summary>Makes a secret that nobody can guess.</summary>
    public static string CreateToken() => Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(TokenBytes));

    public static bool Exists(Transaction transaction, string id) => transaction.Read<AccountRecord>(RecordKeys.Account(id)) != null;

    public Account Open(Transaction transaction, string id) =>
        Account.Open(transaction.FindForUpdate<AccountRecord>(RecordKeys.Account(id)) ?? throw ApiException.NotFound("no such player"), economy, random, Now);

    /// <summary>The battles of a player, to add to them.</summary>
    public BattleHistory OpenBattles(Transaction transaction, string id) => new(transaction.GetOrCreate<BattlesRecord>(RecordKeys.Battles(id)), Now);

    /// <summary>The battles of a player, read-only.</summary>
    public BattleHistory ReadBattles(Transaction transaction, string id) => new(transaction.Read<BattlesRecord>(RecordKeys.Battles(id)) ?? new BattlesRecord(), Now);

    /// <summary>Who has an account, read-only: that spares the copy of all that is in it.</summary>
    public static Player ReadPlayer(Transaction transaction, string id) => transaction.Read<AccountRecord>(RecordKeys.Account(id))?.State.Player ?? throw ApiException.NotFound("no such player");

    /// <summary>Makes an account and the first token that opens it.</summary>
    /// <param name="unsupportedCards">The cards that the player's game could not show.</param>
    public (Account Account, string Token) Create(Transaction transaction, string locale, IReadOnlySet<string>? unsupportedCards = null)
    {
        var token = CreateToken();
        return (Create(transaction, locale, token, unsupportedCards), token);
    }

    /// <summary>The account that a token opens, or null; refuses what is no token.</summary>
    public Account? FindByToken(Transaction transaction, string token)
    {
        if (token.Length != 2 * TokenBytes || !token.All(char.IsAsciiHexDigitLower))
            throw ApiException.Unauthorized("unknown token");
        return transaction.Read<OwnerRecord>(RecordKeys.Token(token)) is { } owner ? Open(transaction, owner.Account) : null;
    }

    /// <summary>Makes a further token that opens an account.</summary>
    public string AddToken(Transaction transaction, string id)
    {
        var token = CreateToken();
        transaction.GetOrCreate<OwnerRecord>(RecordKeys.Token(token)).Account = id;
        return token;
    }

    /// <summary>Makes the account that a token opens from now on.</summary>
    public Account Create(Transaction transaction, string locale, string token, IReadOnlySet<string>? unsupportedCards = null)
    {
        var id = new Guid(SHA256.HashData(Encoding.UTF8.GetBytes("player " + token)).AsSpan(0, 16)).ToString();
        if (Exists(transaction, id))
            throw ApiException.Unauthorized("unknown token");
        transaction.GetOrCreate<OwnerRecord>(RecordKeys.Token(token)).Account = id;
        return Account.Create(transaction.GetOrCreate<AccountRecord>(RecordKeys.Account(id)), id, locale, economy, random, Now, unsupportedCards);
    }
}
