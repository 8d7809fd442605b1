namespace Taloran.Backend.Accounts;

/// <summary>An address's share of database time and disk space.</summary>
/// <param name="chargeStorage">
/// Called with a record type and the number of new storage blocks. Throws to reject the request. Null means no limit.
/// </param>
public sealed class DatabaseShare(Action<string, int>? chargeStorage = null)
{
    /// <summary>The waiting requests, oldest first.</summary>
    internal Queue<PlayerDatabase.Entry> Entries { get; } = [];

    /// <summary>
    /// Determines the order in the <see cref="FairQueue"/>: the address with the lowest value comes next. Each request raises the
    /// value by its duration, up to a limit.
    /// </summary>
    internal long UsedTime { get; set; }

    /// <summary>Charges the address for new data before it is saved. Ignores records that do not count towards the storage quota.</summary>
    internal void Charge(IEnumerable<Change> changes)
    {
        var growthByType = changes.Where(static change => !RecordKeys.IsExemptFromQuota(change.Key))
            .GroupBy(static change => RecordKeys.GetRecordType(change.Key), static change => change.Growth);
        foreach (var type in growthByType)
        {
            // Also checks data that fits into existing blocks because many small additions can fill the disk.
            if (type.Sum(static growth => growth.Bytes) > 0)
                chargeStorage?.Invoke(type.Key, Math.Max(0, type.Sum(static growth => growth.Blocks)));
        }
    }
}
