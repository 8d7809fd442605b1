using System.Buffers.Binary;

namespace Taloran.Shared.Game.Networking.Net;

/// <summary>
/// Predictive compression of the frames of one line. Most bytes follow upon those before them as they did the last time, and then take one
/// bit; only surprises are written out. Both ends learn from everything that passes, so nothing may get lost or out of order.
/// </summary>
internal sealed class Shorthand
{
    private const int GuessBits = 14;

    // Size, type and the number of the object.
    private const int HeadSize = 6;

    private readonly byte[] _guesses = new byte[1 << GuessBits];
    private readonly NetworkWriter _result = new();
    private int _frame;
    private int _nextFrame;
    private int _topic;

    /// <summary>Gives the short form of some frames, which is valid until the next call.</summary>
    public ReadOnlySpan<byte> Write(ReadOnlySpan<byte> frames)
    {
        Begin();
        Span<byte> surprises = stackalloc byte[8];
        for (var i = 0; i < frames.Length;)
        {
            var (marks, count) = (0, 0);
            // At the very end come marks of surprises that do not follow any more.
            for (var bit = 0; bit < 8; bit++, i++)
            {
                if (i == frames.Length)
                {
                    marks |= 0xFF << bit;
                    break;
                }
                // Nothing here depends on a condition: nobody could foresee the surprises, not even the processor.
                ref var guess = ref Guess(frames, i);
                var surprise = guess == frames[i] ? 0 : 1;
                surprises[count] = guess = frames[i];
                count += surprise;
                marks |= surprise << bit;
            }
            _result.WriteByte((byte)marks);
            _result.WriteBytes(surprises[..count]);
        }
        return _result.Written;
    }

    /// <summary>Gives the frames that a short form stands for, valid until the next call.</summary>
    public ReadOnlySpan<byte> Read(ReadOnlySpan<byte> data)
    {
        Begin();
        for (var i = 0; i < data.Length;)
        {
            var marks = data[i++];
            for (var bit = 1; bit < 256; bit <<= 1)
            {
                var surprise = (marks & bit) != 0;
                if (surprise && i == data.Length)
                    break;
                ref var guess = ref Guess(_result.Written, _result.Length);
                if (surprise)
                    guess = data[i++];
                _result.WriteByte(guess);
            }
        }
        return _result.Written;
    }

    private void Begin()
    {
        _result.Reset();
        (_frame, _nextFrame) = (0, 0);
    }

    /// <summary>What the byte at a position will probably be, by the bytes before it.</summary>
    private ref byte Guess(ReadOnlySpan<byte> frames, int position)
    {
        var place = position - _frame;
        if (position == _nextFrame)
        {
            // Objects speak in the same order tick after tick, so the number of the last one tells who comes next.
            _topic = place >= HeadSize ? BinaryPrimitives.ReadUInt16LittleEndian(frames[(_frame + HeadSize - 2)..]) : 0;
            (_frame, _nextFrame, place) = (position, int.MaxValue, 0);
        }
        else if (place == 2)
        {
            _nextFrame = position + 2 + BinaryPrimitives.ReadUInt16LittleEndian(frames[_frame..]);
        }
        else if (place == HeadSize)
        {
            // Frames of one size mostly say the same things.
            _topic = frames[_frame];
        }
        var previous = place == 0 ? 0 : frames[position - 1];
        // Multiplied by this number, what differs little lies far apart.
        return ref _guesses[(uint)((_topic << 8 | previous) * 64 + place) * 0x9E3779B1 >> 32 - GuessBits];
    }
}
