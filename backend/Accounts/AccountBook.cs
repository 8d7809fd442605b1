using System.Security.Cryptography;
using System.Text;
using Taloran.Shared.Protos;

namespace Taloran.Backend.Accounts;

/// <summary>The repository of accounts.</summary>
public sealed class AccountBook(Economy economy, Random random, TimeProvider clock)
{
    private const int TokenBytes = 32;

    public long Now => clock.GetUtcNow().ToUnixTimeSeconds();

    /// <summary>Makes a secret that nobody can guess.</summary>
    public static string CreateToken() => Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(TokenBytes));

    public static bool Knows(Page page, string id) => page.Read<AccountRecord>(Keys.Account(id)) != null;

    public Account Open(Page page, string id) =>
        Account.Open(page.Find<AccountRecord>(Keys.Account(id)) ?? throw Refusal.NotFound("no such player"), economy, random, Now);

    /// <summary>The battles of a player, to add to them.</summary>
    public BattleHistory OpenBattles(Page page, string id) => new(page.Open<BattlesRecord>(Keys.Battles(id)), Now);

    /// <summary>The battles of a player, read-only.</summary>
    public BattleHistory ReadBattles(Page page, string id) => new(page.Read<BattlesRecord>(Keys.Battles(id)) ?? new BattlesRecord(), Now);

    /// <summary>Who has an account, read-only: that spares the copy of all that is in it.</summary>
    public static Player ReadPlayer(Page page, string id) => page.Read<AccountRecord>(Keys.Account(id))?.State.Player ?? throw Refusal.NotFound("no such player");

    /// <summary>Makes an account and the first token that opens it.</summary>
    /// <param name="missing">The cards that the player's game could not show.</param>
    public (Account Account, string Token) Create(Page page, string locale, IReadOnlySet<string>? missing = null)
    {
        var token = CreateToken();
        return (Create(page, locale, token, missing), token);
    }

    /// <summary>The account that a token opens, or null; refuses what is no token.</summary>
    public Account? Find(Page page, string token)
    {
        if (token.Length != 2 * TokenBytes || !token.All(char.IsAsciiHexDigitLower))
            throw Refusal.Unknown("unknown token");
        return page.Read<OwnerRecord>(Keys.Token(token)) is { } owner ? Open(page, owner.Account) : null;
    }

    /// <summary>Makes a further token that opens an account.</summary>
    public string AddToken(Page page, string id)
    {
        var token = CreateToken();
        page.Open<OwnerRecord>(Keys.Token(token)).Account = id;
        return token;
    }

    /// <summary>Makes the account that a token opens from now on.</summary>
    public Account Create(Page page, string locale, string token, IReadOnlySet<string>? missing = null)
    {
        var id = new Guid(SHA256.HashData(Encoding.UTF8.GetBytes("player " + token)).AsSpan(0, 16)).ToString();
        if (Knows(page, id))
            throw Refusal.Unknown("unknown token");
        page.Open<OwnerRecord>(Keys.Token(token)).Account = id;
        return Account.Create(page.Open<AccountRecord>(Keys.Account(id)), id, locale, economy, random, Now, missing);
    }
}
