using System.Buffers.Binary;

namespace Taloran.Shared.Game.Networking.Net;

/// <summary>Length-prefixed framing: reads or writes frames. Each frame consists of a size, a message type and the message.</summary>
internal ref struct Frames(ReadOnlySpan<byte> data)
{
    private const int HeaderSize = 4;

    private ReadOnlySpan<byte> _remaining = data;

    public ushort Type { get; private set; }

    public ReadOnlySpan<byte> Payload { get; private set; }

    /// <summary>Moves to the next frame. Returns false at the end of the data, or if the next frame is incomplete.</summary>
    public bool MoveNext()
    {
        if (_remaining.Length < HeaderSize)
            return false;
        var size = BinaryPrimitives.ReadUInt16LittleEndian(_remaining);
        if (_remaining.Length - HeaderSize < size)
            return false;
        Type = BinaryPrimitives.ReadUInt16LittleEndian(_remaining[2..]);
        Payload = _remaining.Slice(HeaderSize, size);
        _remaining = _remaining[(HeaderSize + size)..];
        return true;
    }

    /// <summary>Starts a frame. Everything written until <see cref="Close"/> is its message.</summary>
    public static int Open(NetworkWriter writer, ushort type)
    {
        var start = writer.ReserveLengthPrefix();
        writer.WriteUInt16(type);
        return start;
    }

    public static void Close(NetworkWriter writer, int start) => writer.FillLengthPrefix(start, excluded: 2);

    /// <summary>
    /// Writes a frame. If <paramref name="message"/> is null, the frame has no content. If the message cannot be serialised, throws
    /// and leaves the writer unchanged.
    /// </summary>
    public static void Write(NetworkWriter writer, ushort type, INetworkMessage? message)
    {
        var before = writer.Length;
        try
        {
            var start = Open(writer, type);
            message?.Serialize(writer);
            Close(writer, start);
        }
        catch
        {
            writer.Reset(before);
            throw;
        }
    }
}

/// <summary>The types of the messages that manage the connection and its replicated objects.</summary>
internal static class ControlMessageType
{
    public const ushort ObjectDestroy = 1;
    public const ushort ObjectSpawn = 3;
    public const ushort ObjectUpdate = 8;
    public const ushort SpawnBatch = 12;
    public const ushort Error = 34;
}
