using Taloran.Client.App;

namespace Taloran.Client.Metagame.Model;

/// <summary>Who plays on this device, as the servers know them.</summary>
public sealed class Player
{
    private const string AccessTokenKey = "accessToken";
    private const string PublicIdKey = "publicId";

    /// <summary>What the player proves their account by: it goes to the servers and nowhere else.</summary>
    public string AccessToken { get; private set; } = EnvPlayerPrefs.GetString(AccessTokenKey);

    /// <summary>The id that everybody may know, empty until the servers have given one.</summary>
    public string PublicId { get; private set; } = EnvPlayerPrefs.GetString(PublicIdKey);

    public bool HasServerAccount => PublicId.Length > 0;

    public void Save(string accessToken, string publicId)
    {
        (AccessToken, PublicId) = (accessToken, publicId);
        EnvPlayerPrefs.SetString(AccessTokenKey, accessToken);
        EnvPlayerPrefs.SetString(PublicIdKey, publicId);
        EnvPlayerPrefs.Save();
    }
}
