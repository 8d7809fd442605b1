using System.Buffers.Binary;

namespace Engine.Audio;

/// <summary>Tells how long a sound lasts without decoding it.</summary>
internal static class SoundFile
{
    // Left and right: devices take no more.
    private const int MostChannels = 2;

    /// <summary>Whether there is a file that begins as one that can be played.</summary>
    public static bool IsPlayable(string path)
    {
        Span<byte> head = stackalloc byte[40];
        using var file = File.Exists(path) ? File.OpenHandle(path) : null;
        if (file == null || RandomAccess.Read(file, head, 0) < head.Length)
            return false;
        if (Path.GetExtension(path) == ".ogg")
            return head.StartsWith("OggS"u8) && head[28..].StartsWith("\u0001vorbis"u8) && head[39] <= MostChannels;
        var (bits, channels) = head[12..].StartsWith("fmt "u8) ? (BinaryPrimitives.ReadInt16LittleEndian(head[34..]), BinaryPrimitives.ReadInt16LittleEndian(head[22..])) : (16, MostChannels);
        return head.StartsWith("RIFF"u8) && bits == 16 && channels <= MostChannels;
    }

    /// <summary>The seconds of a WAV or OGG file.</summary>
    public static float ReadLength(string path)
    {
        var data = File.ReadAllBytes(path);
        return Path.GetExtension(path) == ".ogg" ? ReadVorbis(data) : new WaveFile(data).Length;
    }

    /// <summary>The granule position of the last OGG page counts all samples before its end.</summary>
    private static float ReadVorbis(ReadOnlySpan<byte> data)
    {
        var head = data.IndexOf("\u0001vorbis"u8);
        var last = data.LastIndexOf("OggS"u8);
        if (head < 0 || last < 0)
            throw new InvalidDataException("This is no OGG Vorbis file.");
        return (float)BinaryPrimitives.ReadInt64LittleEndian(data[(last + 6)..]) / BinaryPrimitives.ReadInt32LittleEndian(data[(head + 12)..]);
    }
}
