using System.Buffers.Binary;

namespace Engine.Audio;

/// <summary>A WAV file with 16-bit PCM samples.</summary>
public sealed class WaveFile
{
    private readonly byte[] _data;
    private readonly int _start, _size;

    public WaveFile(byte[] data)
    {
        _data = data;
        for (var at = 12; at + 8 <= data.Length;)
        {
            var size = BinaryPrimitives.ReadInt32LittleEndian(data.AsSpan(at + 4));
            if (data.AsSpan(at).StartsWith("fmt "u8))
            {
                Channels = BinaryPrimitives.ReadInt16LittleEndian(data.AsSpan(at + 10));
                SampleRate = BinaryPrimitives.ReadInt32LittleEndian(data.AsSpan(at + 12));
            }
            else if (data.AsSpan(at).StartsWith("data"u8))
                (_start, _size) = (at + 8, Math.Min(size, data.Length - at - 8));
            at += 8 + size + size % 2;
        }
        if (_size == 0 || Channels == 0)
            throw new InvalidDataException("This is not a WAV file with samples.");
    }

    public int SampleRate { get; }

    public int Channels { get; }

    /// <summary>The length in seconds.</summary>
    public float Length => (float)_size / BytesPerFrame / SampleRate;

    private int BytesPerFrame => 2 * Channels;

    /// <summary>Returns the samples from the given second to the end, without the file header.</summary>
    public byte[] ReadFrom(float second)
    {
        var skipped = Math.Clamp((int)(second * SampleRate) * BytesPerFrame, 0, _size);
        return _data[(_start + skipped)..(_start + _size)];
    }
}
