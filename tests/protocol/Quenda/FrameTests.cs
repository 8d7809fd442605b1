using System.Buffers;
using Google.Protobuf;
using NQuenda.Protos;

namespace Taloran.Protocol.Tests.Quenda;

public sealed class FrameTests
{
    [Fact]
    public void Unknown_fields_of_a_frame_are_discarded()
    {
        // Two fields that do not exist, with the numbers 100 and 101. The frame contains them itself, and so does its message.
        byte[] unknown = [0xa0, 0x06, 1, 0xa8, 0x06, 1];
        byte[] known = [.. new Frame { Stamp = 5 }.ToByteArray(), 0x12, (byte)unknown.Length];
        var data = new ReadOnlySequence<byte>([(byte)(known.Length + 2 * unknown.Length), .. known, .. unknown, .. unknown]);

        Assert.True(Frame.TryRead(ref data, 100, out var frame));

        Assert.Equal(new Frame { Stamp = 5, Msg = new Msg() }, frame);
    }
}
