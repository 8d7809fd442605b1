using Taloran.Client.App;

namespace Taloran.Client.Metagame.Model;

/// <summary>
/// Who plays on this device, as the servers know them. All servers know another account, with a token of its own: whoever
/// runs one could sign in as its visitors wherever else they use the same.
/// </summary>
public sealed class Player
{
    private const string AccessTokenKey = "accessToken";
    private const string PublicIdKey = "publicId";

    // Followed by the name of servers whose account is kept under another one, which is the value.
    private const string OtherNameKey = "accountKeptFor_";

    // Older games had one token for all servers. It stays valid at those of this machine and at these, the first others since then.
    private const string SharerKey = "serverWithOldToken";
    private const string Nobody = "none";

    /// <summary>What the player proves their account by: it goes to the servers that made it and nowhere else.</summary>
    public string AccessToken { get; private set; } = AccountPrefs.GetString(AccessTokenKey);

    /// <summary>The id that everybody may know, empty until the servers have given one.</summary>
    public string PublicId { get; private set; } = AccountPrefs.GetString(PublicIdKey);

    public bool HasServerAccount => PublicId.Length > 0;

    /// <summary>Turns to the account on some servers, for all who are made from now on; false when it is the present one already.</summary>
    /// <param name="server">The servers, or null for those of this machine as long as nobody has found them.</param>
    public static bool Enter(ServerAddress? server)
    {
        var name = server == null ? "" : FindAccount(server) ?? ChooseAccount(server);
        // Remembered, so that the account is still found when the servers have moved to another machine.
        if (server is { FormerNames: not null })
            EnvPlayerPrefs.SetString(OtherNameKey + server.Name, name);
        var changes = name != AccountPrefs.Server;
        AccountPrefs.Server = name;
        AccountPrefs.Save();
        return changes;
    }

    public void Save(string accessToken, string publicId)
    {
        (AccessToken, PublicId) = (accessToken, publicId);
        AccountPrefs.SetString(AccessTokenKey, accessToken);
        AccountPrefs.SetString(PublicIdKey, publicId);
        // Tokens of today are for one server only. An older one stays beside that of servers with a name.
        if (AccountPrefs.Server.Length == 0 && !EnvPlayerPrefs.HasKey(SharerKey))
            EnvPlayerPrefs.SetString(SharerKey, Nobody);
        AccountPrefs.Save();
    }

    /// <summary>Under which name this device keeps an account for servers; null when it has none.</summary>
    private static string? FindAccount(ServerAddress server) =>
        (server.FormerNames ?? []).Reverse().Append(server.Name).Select(FindAccount).FirstOrDefault(static known => known != null);

    private static string? FindAccount(string server) =>
        server.Length == 0 || server == EnvPlayerPrefs.GetString(SharerKey) ? ""
        : EnvPlayerPrefs.HasKey(OtherNameKey + server) ? EnvPlayerPrefs.GetString(OtherNameKey + server)
        : EnvPlayerPrefs.HasKey($"{server}_{AccessTokenKey}") ? server
        : null;

    /// <summary>Under which name this device will keep its account for servers to which it comes for the first time.</summary>
    private static string ChooseAccount(ServerAddress server)
    {
        var hasOldToken = EnvPlayerPrefs.HasKey(AccessTokenKey);
        if (server.FormerNames != null)
            return hasOldToken ? server.Name : "";
        if (!hasOldToken || EnvPlayerPrefs.HasKey(SharerKey))
            return server.Name;
        EnvPlayerPrefs.SetString(SharerKey, server.Name);
        return "";
    }
}
