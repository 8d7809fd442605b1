using Engine;
using Engine.Services;

namespace Taloran.Client.App;

/// <summary>Preferences on this device, separate for each environment. Call <see cref="Save"/> to keep changes.</summary>
public static class EnvPlayerPrefs
{
    private static Preferences Preferences => EngineHost.Current!.Preferences;

    public static int GetInt(string key, int defaultValue = 0) => Preferences.Get(BuildEnvKey(key), defaultValue);

    public static void SetInt(string key, int value) => Preferences.Set(BuildEnvKey(key), value);

    public static bool GetBool(string key, bool defaultValue = false) => GetInt(key, defaultValue ? 1 : 0) == 1;

    public static void SetBool(string key, bool value) => SetInt(key, value ? 1 : 0);

    public static float GetFloat(string key, float defaultValue = 0) => Preferences.Get(BuildEnvKey(key), defaultValue);

    public static void SetFloat(string key, float value) => Preferences.Set(BuildEnvKey(key), value);

    public static string GetString(string key, string defaultValue = "") => Preferences.Get(BuildEnvKey(key), defaultValue);

    public static void SetString(string key, string value) => Preferences.Set(BuildEnvKey(key), value);

    public static bool HasKey(string key) => Preferences.Has(BuildEnvKey(key));

    public static void DeleteKey(string key) => Preferences.Delete(BuildEnvKey(key));

    /// <summary>Deletes all preferences, including those of other environments and other parts of the program.</summary>
    public static void DeleteAll() => Preferences.Clear();

    public static void Save() => Preferences.Save();

    private static string BuildEnvKey(string key) => $"pref_{Environments.Env.Mode}_{key}";
}
