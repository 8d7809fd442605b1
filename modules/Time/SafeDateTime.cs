namespace Qel.Modules;

/// <summary>A separate tamper-proof clock that also uses <see cref="ModuleSettings.PublicTimeServers"/>.</summary>
public sealed class SafeDateTime : TrustedTime<SafeDateTime>
{
    private protected override (string Offset, string Time, string Boot) Keys => ("SafeDateTime_ServerOffset", "SafeDateTime_LatestValidTime", "SafeDateTimeBoot");

    private protected override IReadOnlyList<string> ChooseServers(ModuleSettings settings) => [.. settings.TimeServers, .. settings.PublicTimeServers];
}
