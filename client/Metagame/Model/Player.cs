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

    // Older games had one token for all servers. It stays valid at those of this machine and at these, the first others since then.
    private const string SharerKey = "serverWithOldToken";
    private const string Nobody = "none";

    /// <summary>What the player proves their account by: it goes to the servers that made it and nowhere else.</summary>
    public string AccessToken { get; private set; } = AccountPrefs.GetString(AccessTokenKey);

    /// <summary>The id that everybody may know, empty until the servers have given one.</summary>
    public string PublicId { get; private set; } = AccountPrefs.GetString(PublicIdKey);

    public bool HasServerAccount => PublicId.Length > 0;

    /// <summary>Turns to the account on a server, for all who are made from now on; false when it is the present one already.</summary>
    /// <param name="server">By what the server is known; empty for those of this machine.</param>
    public static bool Enter(string server)
    {
        if (server.Length > 0 && EnvPlayerPrefs.HasKey(AccessTokenKey) && !EnvPlayerPrefs.HasKey(SharerKey))
            EnvPlayerPrefs.SetString(SharerKey, server);
        if (server == EnvPlayerPrefs.GetString(SharerKey))
            server = "";
        var changes = server != AccountPrefs.Server;
        AccountPrefs.Server = server;
        AccountPrefs.Save();
        return changes;
    }

    public void Save(string accessToken, string publicId)
    {
        (AccessToken, PublicId) = (accessToken, publicId);
        AccountPrefs.SetString(AccessTokenKey, accessToken);
        AccountPrefs.SetString(PublicIdKey, publicId);
        // Tokens of today are for one server only.
        if (!EnvPlayerPrefs.HasKey(SharerKey))
            EnvPlayerPrefs.SetString(SharerKey, Nobody);
        AccountPrefs.Save();
    }
}
