using Engine;
using Engine.Services;

namespace Taloran.Client.App;

/// <summary>What the game remembers on the player's machine, apart for each environment. Changes last once they are saved.</summary>
public static class EnvPlayerPrefs
{
    private static Preferences Store => EngineHost.Current!.Preferences;

    public static int GetInt(string key, int missing = 0) => Store.Get(BuildEnvKey(key), missing);

    public static void SetInt(string key, int value) => Store.Set(BuildEnvKey(key), value);

    public static bool GetBool(string key, bool missing = false) => GetInt(key, missing ? 1 : 0) == 1;

    public static void SetBool(string key, bool value) => SetInt(key, value ? 1 : 0);

    public static float GetFloat(string key, float missing = 0) => Store.Get(BuildEnvKey(key), missing);

    public static void SetFloat(string key, float value) => Store.Set(BuildEnvKey(key), value);

    public static string GetString(string key, string missing = "") => Store.Get(BuildEnvKey(key), missing);

    public static void SetString(string key, string value) => Store.Set(BuildEnvKey(key), value);

    public static bool HasKey(string key) => Store.Has(BuildEnvKey(key));

    public static void DeleteKey(string key) => Store.Delete(BuildEnvKey(key));

    /// <summary>Forgets everything, also what belongs to other environments and to other parts of the program.</summary>
    public static void DeleteAll() => Store.Clear();

    public static void Save() => Store.Save();

    private static string BuildEnvKey(string key) => $"pref_{Environments.Env.Mode}_{key}";
}
