using Taloran.Client.App;

namespace Taloran.Client.Metagame.Model;

/// <summary>
/// The account of the player on this device. Each server has a separate account with its own access token. With a shared token,
/// whoever runs a server could sign in as its players on other servers.
/// </summary>
public sealed class Player
{
    private const string AccessTokenKey = "accessToken";
    private const string PublicIdKey = "publicId";

    // The prefix of a key. The name of the local servers follows, and the value is the name of the account that was last used there.
    private const string LastAccountKey = "accountKeptFor_";

    // The name of the servers that the unnamed account belongs to.
    private const string UnnamedAccountServerKey = "serverWithOldToken";

    /// <summary>The secret that proves who the player is. It is only sent to the servers that created the account.</summary>
    public string AccessToken { get; private set; } = AccountPrefs.GetString(AccessTokenKey);

    /// <summary>The public id, which is empty until the servers have assigned one.</summary>
    public string PublicId { get; private set; } = AccountPrefs.GetString(PublicIdKey);

    public bool HasServerAccount => PublicId.Length > 0;

    /// <summary>
    /// Switches to this device's account for the given servers. Existing Player objects keep the old one. Returns false if the account
    /// is already the current one.
    /// </summary>
    /// <param name="server">The servers, or null for local ones that have not been found yet.</param>
    public static bool SwitchAccount(ServerAddress? server)
    {
        var name = server == null ? "" : FindAccountName(server) ?? ChooseAccountName(server);
        if (server is { KnownNames: not null })
            EnvPlayerPrefs.SetString(LastAccountKey + server.Name, name);
        var hasChanged = name != AccountPrefs.ServerName;
        AccountPrefs.ServerName = name;
        AccountPrefs.Save();
        return hasChanged;
    }

    public void Save(string accessToken, string publicId)
    {
        (AccessToken, PublicId) = (accessToken, publicId);
        AccountPrefs.SetString(AccessTokenKey, accessToken);
        AccountPrefs.SetString(PublicIdKey, publicId);
        AccountPrefs.Save();
    }

    /// <summary>Returns the name under which this device stores an account for the servers, or null if there is none.</summary>
    private static string? FindAccountName(ServerAddress server) =>
        (server.KnownNames ?? []).Reverse().Select(FindAccountName).FirstOrDefault(static known => known != null)
        ?? FindLastAccountName(server.Name)
        ?? FindAccountName(server.Name);

    private static string? FindAccountName(string server) =>
        server == EnvPlayerPrefs.GetString(UnnamedAccountServerKey) ? ""
        : EnvPlayerPrefs.HasKey($"{server}_{AccessTokenKey}") ? server
        : FindLastAccountName(server);

    // Local servers can move to another computer together with their database. This finds the account that was used before the move.
    private static string? FindLastAccountName(string server) =>
        EnvPlayerPrefs.HasKey(LastAccountKey + server) ? EnvPlayerPrefs.GetString(LastAccountKey + server) : null;

    /// <summary>
    /// Returns the name under which to store the account for servers that this device uses for the first time. The first account for
    /// local servers has no name. All others have the name of their servers.
    /// </summary>
    private static string ChooseAccountName(ServerAddress server)
    {
        if (server.KnownNames == null || EnvPlayerPrefs.HasKey(AccessTokenKey))
            return server.Name;
        EnvPlayerPrefs.SetString(UnnamedAccountServerKey, server.Name);
        return "";
    }
}
