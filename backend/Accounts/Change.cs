using Google.Protobuf;

namespace Taloran.Backend.Accounts;

/// <summary>
/// A record that a transaction has changed. The old version is null if the record is new, and the new version is null if it was
/// removed.
/// </summary>
internal sealed class Change(string key, IMessage? before, IMessage? after)
{
    // The page size of the database, which is the smallest amount that it writes.
    private const int BlockSize = 4096;

    public string Key => key;

    public IMessage? Record => after;

    public int Bytes { get; } = Measure(key, after);

    /// <summary>How many disk blocks the record takes up.</summary>
    public int Blocks => CountBlocks(Bytes);

    /// <summary>How much the record has grown.</summary>
    public (int Bytes, int Blocks) Growth
    {
        get
        {
            var bytes = Measure(key, before);
            return (Bytes - bytes, Blocks - CountBlocks(bytes));
        }
    }

    private static int Measure(string key, IMessage? record) => record == null ? 0 : key.Length + record.CalculateSize();

    private static int CountBlocks(int bytes) => (bytes + BlockSize - 1) / BlockSize;
}
