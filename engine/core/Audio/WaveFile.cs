using System.Buffers.Binary;

namespace Engine.Audio;

/// <summary>A WAV file with PCM samples of 16 bits.</summary>
public sealed class WaveFile
{
    public WaveFile(byte[] data)
    {
        Data = data;
        for (var at = 12; at + 8 <= data.Length;)
        {
            var size = BinaryPrimitives.ReadInt32LittleEndian(data.AsSpan(at + 4));
            if (data.AsSpan(at).StartsWith("fmt "u8))
            {
                Channels = BinaryPrimitives.ReadInt16LittleEndian(data.AsSpan(at + 10));
                SampleRate = BinaryPrimitives.ReadInt32LittleEndian(data.AsSpan(at + 12));
            }
            else if (data.AsSpan(at).StartsWith("data"u8))
                (Start, Size) = (at + 8, Math.Min(size, data.Length - at - 8));
            at += 8 + size + size % 2;
        }
        if (Size == 0 || Channels == 0)
            throw new InvalidDataException("This is no WAV file with samples in it.");
    }

    public byte[] Data { get; }

    /// <summary>Where in the data the samples begin.</summary>
    public int Start { get; }

    /// <summary>The bytes of all samples.</summary>
    public int Size { get; }

    public int SampleRate { get; }

    public int Channels { get; }

    /// <summary>The length in seconds.</summary>
    public float Length => (float)Size / BytesPerFrame / SampleRate;

    private int BytesPerFrame => 2 * Channels;

    /// <summary>Where the sample for a second lies, counted from the first sample.</summary>
    public int Find(float second) => Math.Clamp((int)(second * SampleRate) * BytesPerFrame, 0, Size);
}
