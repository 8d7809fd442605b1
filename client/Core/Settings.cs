namespace Taloran.Client.App;

/// <summary>What the player has switched on; a change is remembered at once.</summary>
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
