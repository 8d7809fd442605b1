using Orvalis.Platform.Telemetry;

namespace Orvalis.Platform;

/// <summary>Compares two implementations of <see cref="IPlatformIdentification"/> and counts the properties that differ.</summary>
internal sealed class IdentificationAlternateInstrumentation(IPlatformTelemetry telemetry, IPlatformIdentification original, IPlatformIdentification alternate)
{
    private static readonly (string Name, Func<IPlatformIdentification, object?> Read)[] Fields =
    [
        (nameof(IPlatformIdentification.Player), static i => i.Player),
        (nameof(IPlatformIdentification.DeviceId), static i => i.DeviceId),
        (nameof(IPlatformIdentification.AdId), static i => i.AdId),
        (nameof(IPlatformIdentification.BundleId), static i => i.BundleId),
        (nameof(IPlatformIdentification.GameTokenId), static i => i.GameTokenId),
        (nameof(IPlatformIdentification.TenantId), static i => i.TenantId),
        (nameof(IPlatformIdentification.Environment), static i => i.Environment),
        (nameof(IPlatformIdentification.PlatformVersion), static i => i.PlatformVersion),
        (nameof(IPlatformIdentification.GameVersion), static i => i.GameVersion),
        (nameof(IPlatformIdentification.GameBuildNumber), static i => i.GameBuildNumber),
        (nameof(IPlatformIdentification.CurrentInstall), static i => i.CurrentInstall),
        (nameof(IPlatformIdentification.FirstInstall), static i => i.FirstInstall),
        (nameof(IPlatformIdentification.IsReinstall), static i => i.IsReinstall),
        (nameof(IPlatformIdentification.IsFirstSession), static i => i.IsFirstSession),
        (nameof(IPlatformIdentification.SessionCount), static i => i.SessionCount),
        (nameof(IPlatformIdentification.CurrentSessionStartDate), static i => i.CurrentSessionStartDate),
        (nameof(IPlatformIdentification.PreviousSessionStartDate), static i => i.PreviousSessionStartDate),
    ];

    private readonly ICounter _migrationComparisonCounter = telemetry.Metrics.CreateCounter("identification.refactor_migration_comparison");
    private readonly ICounter _mismatchingFieldsCounter = telemetry.Metrics.CreateCounter("identification.refactor_migration_mismatching_field");

    public void CheckFieldMismatch()
    {
        var mismatches = Array.FindAll(Fields, field => !IsSame(field.Read(original), field.Read(alternate)));
        foreach (var (name, _) in mismatches)
            _mismatchingFieldsCounter.Add(1, ("field", name));
        _migrationComparisonCounter.Add(1, ("is_matching", mismatches.Length == 0 ? "true" : "false"));
    }

    private static bool IsSame(object? one, object? other) =>
        (one, other) is (IPlatformPlayer player, IPlatformPlayer otherPlayer) ? player.IsEqualTo(otherPlayer) : Equals(one, other);
}
