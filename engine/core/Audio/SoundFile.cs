using System.Buffers.Binary;
using Microsoft.Win32.SafeHandles;

namespace Engine.Audio;

/// <summary>Reads the format and length of sound files without decoding them.</summary>
internal static class SoundFile
{
    // The audio output supports stereo at most.
    private const int MaxChannels = 2;

    /// <summary>Whether the file exists and its header shows a supported format.</summary>
    public static bool IsPlayable(string path)
    {
        Span<byte> header = stackalloc byte[40];
        using var file = File.Exists(path) ? File.OpenHandle(path) : null;
        if (file == null || RandomAccess.Read(file, header, 0) < header.Length)
            return false;
        return Path.GetExtension(path) == ".ogg"
            ? header.StartsWith("OggS"u8) && header[28..].StartsWith("\u0001vorbis"u8) && header[39] <= MaxChannels
            : header.StartsWith("RIFF"u8) && HasPlayableFormat(file);
    }

    /// <summary>Returns the length of a WAV or OGG file in seconds.</summary>
    public static float ReadLength(string path)
    {
        var data = File.ReadAllBytes(path);
        return Path.GetExtension(path) == ".ogg" ? ReadVorbisLength(data) : new WaveFile(data).Length;
    }

    /// <summary>Whether a WAV file has a supported format. The format can come after other data, which many editors add.</summary>
    private static bool HasPlayableFormat(SafeFileHandle file)
    {
        Span<byte> chunk = stackalloc byte[24];
        for (var at = 12L; RandomAccess.Read(file, chunk, at) == chunk.Length;)
        {
            if (chunk.StartsWith("fmt "u8))
                return BinaryPrimitives.ReadInt16LittleEndian(chunk[10..]) <= MaxChannels && BinaryPrimitives.ReadInt16LittleEndian(chunk[22..]) == 16;
            var size = BinaryPrimitives.ReadUInt32LittleEndian(chunk[4..]);
            at += 8 + size + size % 2;
        }
        return false;
    }

    /// <summary>Returns the length of an OGG Vorbis file. The granule position of its last page is the total number of samples.</summary>
    private static float ReadVorbisLength(ReadOnlySpan<byte> data)
    {
        var header = data.IndexOf("\u0001vorbis"u8);
        var last = data.LastIndexOf("OggS"u8);
        if (header < 0 || last < 0)
            throw new InvalidDataException("This is not an OGG Vorbis file.");
        return (float)BinaryPrimitives.ReadInt64LittleEndian(data[(last + 6)..]) / BinaryPrimitives.ReadInt32LittleEndian(data[(header + 12)..]);
    }
}
