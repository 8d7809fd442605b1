using System.Buffers.Binary;

namespace Taloran.Shared.Game.Networking.Net;

/// <summary>
/// Predictive compression of the frames of a connection. Each byte is predicted from the data before it. It takes one bit if the
/// prediction is right, and nine bits otherwise. Both ends learn from all data that is sent, so nothing may be lost or reordered.
/// </summary>
internal sealed class PredictiveCompression
{
    private const int PredictionBits = 14;

    // The frame's size and type, and the two bytes that usually contain the object's id.
    private const int HeaderSize = 6;

    private readonly byte[] _predictions = new byte[1 << PredictionBits];
    private readonly NetworkWriter _result = new();
    private int _frameStart;
    private int _nextFrameStart;
    private int _context;

    /// <summary>Compresses frames. The result is valid until the next call.</summary>
    public ReadOnlySpan<byte> Compress(ReadOnlySpan<byte> frames)
    {
        Reset();
        Span<byte> literals = stackalloc byte[8];
        for (var i = 0; i < frames.Length;)
        {
            var (flags, count) = (0, 0);
            // A flag of 1 means that a literal byte follows. If the data ends before all eight flags are used, the others are set
            // to 1. No literals follow them, so the other end knows that the data is complete.
            for (var bit = 0; bit < 8; bit++, i++)
            {
                if (i == frames.Length)
                {
                    flags |= 0xFF << bit;
                    break;
                }
                // Branch-free, because the processor could not predict the branch.
                ref var prediction = ref Predict(frames, i);
                var missed = prediction == frames[i] ? 0 : 1;
                literals[count] = prediction = frames[i];
                count += missed;
                flags |= missed << bit;
            }
            _result.WriteByte((byte)flags);
            _result.WriteBytes(literals[..count]);
        }
        return _result.Written;
    }

    /// <summary>Decompresses frames. The result is valid until the next call.</summary>
    public ReadOnlySpan<byte> Decompress(ReadOnlySpan<byte> data)
    {
        Reset();
        for (var i = 0; i < data.Length;)
        {
            var flags = data[i++];
            for (var bit = 1; bit < 256; bit <<= 1)
            {
                var missed = (flags & bit) != 0;
                if (missed && i == data.Length)
                    break;
                ref var prediction = ref Predict(_result.Written, _result.Length);
                if (missed)
                    prediction = data[i++];
                _result.WriteByte(prediction);
            }
        }
        return _result.Written;
    }

    private void Reset()
    {
        _result.Reset();
        (_frameStart, _nextFrameStart) = (0, 0);
    }

    /// <summary>
    /// Returns the predicted byte for a position. Predictions are stored under a hash of the position in the frame and the preceding data.
    /// </summary>
    private ref byte Predict(ReadOnlySpan<byte> frames, int position)
    {
        var offset = position - _frameStart;
        if (position == _nextFrameStart)
        {
            // Objects are sent in the same order in every tick, so the id of one object predicts the id of the next.
            _context = offset >= HeaderSize ? BinaryPrimitives.ReadUInt16LittleEndian(frames[(_frameStart + HeaderSize - 2)..]) : 0;
            (_frameStart, _nextFrameStart, offset) = (position, int.MaxValue, 0);
        }
        else if (offset == 2)
        {
            _nextFrameStart = position + 2 + BinaryPrimitives.ReadUInt16LittleEndian(frames[_frameStart..]);
        }
        else if (offset == HeaderSize)
        {
            // Predicts the content from the frame's size. Frames of the same size usually have the same kind of content.
            _context = frames[_frameStart];
        }
        var previous = offset == 0 ? 0 : frames[position - 1];
        // Multiplicative (Fibonacci) hashing.
        return ref _predictions[(uint)((_context << 8 | previous) * 64 + offset) * 0x9E3779B1 >> 32 - PredictionBits];
    }
}
