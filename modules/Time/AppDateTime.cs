using Qel.Modules;

namespace Qel;

/// <summary>The tamper-proof clock that the whole game uses.</summary>
public sealed class AppDateTime : TrustedTime<AppDateTime>
{
    private const string EnabledKey = "AppDateTime_IsEnabled";

    /// <summary>Always true because the game needs the time. Setting it only stores the value.</summary>
    public static bool IsEnabled
    {
        get => true;
        set => Instance?.Host.Preferences.Set(EnabledKey, value ? 1 : 0);
    }

    /// <summary>Creates the clock now instead of when the time is first needed.</summary>
    public static void Initialize() => Create();

    private protected override (string Offset, string Time, string Boot) Keys => ("AppDateTimeServerOffset", "AppDateTime_LatestValidTime", "AppDateTimeBoot");
}
