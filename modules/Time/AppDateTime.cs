using Qel.Modules;

namespace Qel;

/// <summary>The time of day by which the whole game runs.</summary>
public sealed class AppDateTime : TrustedTime<AppDateTime>
{
    private const string EnabledKey = "AppDateTime_IsEnabled";

    /// <summary>Always true, as the game needs the time. What is set is only remembered.</summary>
    public static bool IsEnabled
    {
        get => true;
        set => Instance?.Host.Preferences.Set(EnabledKey, value ? 1 : 0);
    }

    /// <summary>Makes the clock now, which else happens when the time is first asked for.</summary>
    public static void Initialize() => Create();

    private protected override (string Offset, string Time, string Boot) Keys => ("AppDateTimeServerOffset", "AppDateTime_LatestValidTime", "AppDateTimeBoot");
}
