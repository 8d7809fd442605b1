using Qel.Modules;

namespace Qel;

/// <summary>The time of day by which the whole game runs.</summary>
public sealed class AppDateTime : TrustedTime<AppDateTime>
{
    private protected override (string Offset, string Time, string Boot) Keys => ("AppDateTimeServerOffset", "AppDateTime_LatestValidTime", "AppDateTimeBoot");
}
