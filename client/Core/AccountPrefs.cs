namespace Taloran.Client.App;

/// <summary>Preferences for the player's account on the current servers. Call <see cref="Save"/> to keep changes.</summary>
public static class AccountPrefs
{
    private const string ServerKey = "server";

    /// <summary>The name under which the current account is stored. It is empty for most players.</summary>
    public static string ServerName
    {
        get => EnvPlayerPrefs.GetString(ServerKey);
        set => EnvPlayerPrefs.SetString(ServerKey, value);
    }

    public static int GetInt(string key, int defaultValue = 0) => EnvPlayerPrefs.GetInt(BuildKey(key), defaultValue);

    public static void SetInt(string key, int value) => EnvPlayerPrefs.SetInt(BuildKey(key), value);

    public static string GetString(string key, string defaultValue = "") => EnvPlayerPrefs.GetString(BuildKey(key), defaultValue);

    public static void SetString(string key, string value) => EnvPlayerPrefs.SetString(BuildKey(key), value);

    public static bool HasKey(string key) => EnvPlayerPrefs.HasKey(BuildKey(key));

    public static void DeleteKey(string key) => EnvPlayerPrefs.DeleteKey(BuildKey(key));

    public static void Save() => EnvPlayerPrefs.Save();

    private static string BuildKey(string key) => ServerName is { Length: > 0 } server ? $"{server}_{key}" : key;
}
