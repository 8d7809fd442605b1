using System.Security.Cryptography;
using System.Text;

namespace Taloran.Backend.Accounts;

/// <summary>Creates the keys of records. They contain tokens only as hashes.</summary>
internal static class RecordKeys
{
    public const string AccountPrefix = "account/";

    /// <summary>
    /// The key of the list of names by which clients on this computer may know the server. The most likely name comes last.
    /// </summary>
    public const string ServerNames = "names";

    // Exempt from the storage quota: these records grow while players play, but each player can only have a limited amount.
    private static readonly string[] ExemptTypes = ["account", "battles", "order", "orders"];

    /// <summary>Returns the type of a record, which is the first part of its key.</summary>
    public static string GetRecordType(string key) => key.Split('/', 2)[0];

    /// <summary>Whether a record does not count towards the storage quota of an address.</summary>
    public static bool IsExemptFromQuota(string key) => ExemptTypes.Contains(GetRecordType(key));

    public static string Account(string id) => AccountPrefix + id;

    public static string Battles(string id) => "battles/" + id;

    public static string Token(string token) => "token/" + Hash(token);

    public static string Login(string provider, string user) => Join("login", provider, user);

    public static string Order(string id) => "order/" + Hash(id);

    public static string Orders(string player) => "orders/" + player;

    public static string PlatformAccount(string tenant, string id) => Join("platform", tenant, id);

    public static string PlatformLogin(string tenant, string provider, string user) => Join("platform-login", tenant, provider, user);

    public static string Document(string tenant, string player, string id) => Join("document", tenant, player, id);

    public static string Documents(string tenant, string player) => Join("documents", tenant, player);

    public static string PublicDocument(string tenant, string player, string id) => Join("public-document", tenant, player, id);

    public static string Clan(string game, string id) => Join("clan", game, id);

    public static string ClanMember(string game, string player) => Join("clan-member", game, player);

    public static string Link(string id) => Join("link", id);

    public static string Invitation(string tenant, string token) => Join("invitation", tenant, Hash(token));

    public static string Links(string tenant, string player) => Join("links", tenant, player);

    public static string Invitations(string tenant, string player) => Join("invitations", tenant, player);

    public static string Friends(string tenant, string player) => Join("friends", tenant, player);

    public static string Hash(string text) => Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(text)));

    // Escapes separators so that clients cannot choose names that lead to another record.
    private static string Join(params string[] parts) => string.Join('/', parts.Select(Uri.EscapeDataString));
}
