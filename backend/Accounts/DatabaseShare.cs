namespace Taloran.Backend.Accounts;

/// <summary>An address's share of database time and disk space.</summary>
/// <param name="chargeStorage">
/// Takes a record type and the number of new storage blocks and throws to reject the request. Null means no limit.
/// </param>
public sealed class DatabaseShare(Action<string, int>? chargeStorage = null)
{
    /// <summary>The waiting requests, oldest first.</summary>
    internal Queue<PlayerDatabase.Entry> Entries { get; } = [];

    /// <summary>
    /// The address's position in the <see cref="FairQueue"/>: the lowest comes first. Each request raises it by the time that it
    /// took, up to a limit.
    /// </summary>
    internal long UsedTime { get; set; }

    /// <summary>Charges the address for new data before it is saved. Ignores records that do not count towards the storage quota.</summary>
    internal void Charge(IEnumerable<Change> changes)
    {
        var growthByType = changes.Where(static change => !RecordKeys.IsExemptFromQuota(change.Key))
            .GroupBy(static change => RecordKeys.GetRecordType(change.Key), static change => change.Growth);
        foreach (var type in growthByType)
        {
            // Data that fits into existing blocks also needs a check because enough of it fills the disk.
            if (type.Sum(static growth => growth.Bytes) > 0)
                chargeStorage?.Invoke(type.Key, Math.Max(0, type.Sum(static growth => growth.Blocks)));
        }
    }
}
