using Google.Protobuf;

namespace Taloran.Backend.Accounts;

/// <summary>A record that a request has changed. It was null if it is new, and is null if it was removed.</summary>
internal sealed class Change(string key, IMessage? before, IMessage? after)
{
    // A page of the database, which is the least that a save writes.
    private const int BlockSize = 4096;

    public string Key => key;

    public IMessage? Record => after;

    public int Bytes { get; } = Measure(key, after);

    /// <summary>How many blocks of the disk the record takes.</summary>
    public int Blocks => CountBlocks(Bytes);

    /// <summary>By how much the record has grown.</summary>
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
