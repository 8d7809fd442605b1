namespace Taloran.Client.App;

/// <summary>The player's sound settings. Changes are saved immediately.</summary>
public static class Settings
{
    private const string SfxKey = "sfxEnabled";
    private const string MusicKey = "musicEnabled";

    public static bool SfxEnabled
    {
        get => EnvPlayerPrefs.GetBool(SfxKey, true);
        set => Store(SfxKey, value);
    }

    public static bool MusicEnabled
    {
        get => EnvPlayerPrefs.GetBool(MusicKey, true);
        set => Store(MusicKey, value);
    }

    private static void Store(string key, bool value)
    {
        EnvPlayerPrefs.SetBool(key, value);
        EnvPlayerPrefs.Save();
    }
}
