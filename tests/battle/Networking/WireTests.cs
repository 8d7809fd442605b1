/*
 * Pins down the exact bytes of value serializers and network messages, and tests the compression
 * and the reader's handling of malformed input. The two tables pair a value or message with
 * literal bytes, and the theories check both writing and reading against those literals, so the
 * same mistake on both sides cannot cancel out. xUnit creates a new instance for each test case,
 * so no bytes carry over between cases. Within a case, the writer keeps its content until it is
 * reset, and the reader needs a load first.
 */
using System.Numerics;
using Taloran.Networking.Messages;
using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities.Serializers;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Networking;
using Taloran.Shared.Game.Networking.Net;
using Taloran.Shared.Game.Networking.Net.Serializer;

namespace Taloran.Battle.Tests.Networking;

/// <summary>The two ends of a connection can be different builds, so every byte matters.</summary>
public sealed class WireTests
{
    private readonly NetworkWriter _writer = new();
    private readonly NetworkReader _reader = new();

    /// <summary>
    /// The uint rows sit on both sides of each change in length. Up to 240 the value is its own
    /// byte. Up to 2287 the excess over 240 is split: 2287 leaves 2047 = 7 * 256 + 255, giving 241
    /// + 7 = 248 and 255. Up to 67823, a 249 is followed by the excess over 2288 in two bytes.
    /// Above that, the value follows in little-endian order, in three bytes after 250 and in eight
    /// after 255.
    /// </summary>
    public static TheoryData<object, object?, byte[]> Values => new()
    {
        { new UIntSerializer(), 240u, [240] },
        { new UIntSerializer(), 241u, [241, 1] },
        { new UIntSerializer(), 2287u, [248, 255] },
        { new UIntSerializer(), 2288u, [249, 0, 0] },
        { new UIntSerializer(), 67823u, [249, 255, 255] },
        { new UIntSerializer(), 67824u, [250, 240, 8, 1] },
        { new UIntSerializer(), 16777215u, [250, 255, 255, 255] },
        { new UIntSerializer(), 16777216u, [251, 0, 0, 0, 1] },
        { new UIntSerializer(), uint.MaxValue, [251, 255, 255, 255, 255] },
        { new ULongSerializer(), 1ul << 32, [252, 0, 0, 0, 0, 1] },
        { new ULongSerializer(), ulong.MaxValue, [255, 255, 255, 255, 255, 255, 255, 255, 255] },
        { new StringSerializer(), "abc", [3, 0, 97, 98, 99] },
        { new StringSerializer(), "", [0, 0] },
        { new IntSerializer(), -2, [254, 255, 255, 255] },
        { new NullableSerializer<int>(new IntSerializer()), null, [0] },
        { new NullableSerializer<int>(new IntSerializer()), 5, [1, 5, 0, 0, 0] },
        { new ResourceSerializer(), new Resource(ResourceType.Food, 300), [1, 0, 44, 1, 0, 0] },
        { new ResourceTypeArraySerializer(), new[] { ResourceType.None }, [1, 0, 0, 0, 255, 255] },
        { new Vector3ArraySerializer(), Array.Empty<Vector3>(), [0, 0, 0, 0] },
        { Serializers.GetSerializer(typeof(Team))!, Team.Visitor, [2, 0] },
        { new BytesSerializer(), new byte[] { 7, 8 }, [2, 0, 7, 8] },
        { new PositionSerializer(), new Vector3(1, 0, -2), [0, 0, 128, 63, 0, 0, 0, 0, 0, 0, 0, 192] },
    };

    /// <summary>
    /// Ids and ticks use the variable-length format, so tick 250 becomes 0xF1, 0x0A (250 - 240 =
    /// 10). A ChestArena of -1 is written like uint.MaxValue, and the second EndMessage row relies
    /// on -1 being its default. String lengths count UTF-8 bytes, so "é" has length 2. A Team takes
    /// four bytes here, but two with the serializer in Values.
    /// </summary>
    public static TheoryData<INetworkMessage, byte[]> Messages => new()
    {
        { new GiveUpActionMessage { Id = 3, Tick = 250 }, [0x03, 0xF1, 0x0A] },
        { new MoveActionMessage { Id = 0, Tick = 10, Data = new MoveActionData([5], ["A"]) }, [0x00, 0x0A, 0x01, 0x00, 0x05, 0x01, 0x00, 0x01, 0x00, 0x41] },
        { new SendMessageActionMessage { Id = 1, Tick = 1, Data = new SendMessageActionData(IngameMessage.GoodGame) }, [1, 1, 4, 0, 0, 0] },
        { new ConfirmActionMessage { Id = 0 }, [0] },
        { new EndMessage { Score = 25, SoftCurrency = 0, ChestArena = -1, ChestType = "" }, [25, 0, 251, 255, 255, 255, 255, 0, 0, 0] },
        { new EndMessage { Score = 1, ChestType = "", Limited = true }, [1, 0, 251, 255, 255, 255, 255, 0, 0, 1] },
        { new JoinMessage(), [0, 0] },
        { new StartMessage { SimulationVersion = "1", MatchId = "é" }, [1, 0, 49, 2, 0, 0xC3, 0xA9] },
        { new RegisterRequestMessage { SelectedDeck = "{}", SelectedTeam = Team.Visitor }, [2, 0, 123, 125, 2, 0, 0, 0] },
        { new RegisterResponseMessage { Map = "m", SimulationTeam = Team.Home }, [0, 0, 0, 0, 1, 0, 109, 1, 0, 0, 0] },
        { new ErrorMessage(), [0, 0] },
    };

    [Theory]
    [MemberData(nameof(Values))]
    public void Value_serializers_write_and_read_the_expected_bytes(object serializer, object? value, byte[] bytes)
    {
        ((IPropertySerializer)serializer).Serialize(_writer, value!);
        Assert.Equal(bytes, _writer.Written.ToArray());

        _reader.Load(bytes);
        Assert.Equal(value, ((IPropertySerializer)serializer).Deserialize(_reader));
        // A leftover byte would shift everything that is read after this value.
        Assert.Equal(0, _reader.Remaining);
    }

    [Theory]
    [MemberData(nameof(Messages))]
    public void Network_messages_have_the_expected_wire_format(INetworkMessage message, byte[] bytes)
    {
        message.Serialize(_writer);
        Assert.Equal(bytes, _writer.Written.ToArray());

        // Writing the copy again exposes a field that was not read, provided that its value in the
        // table differs from the default.
        var copy = (INetworkMessage)Activator.CreateInstance(message.GetType())!;
        _reader.Load(bytes);
        copy.Deserialize(_reader);
        _writer.Reset();
        copy.Serialize(_writer);
        Assert.Equal(bytes, _writer.Written.ToArray());
    }

    /// <summary>
    /// These are the bytes of a full EndMessage without the last one, so the data ends just where
    /// the flag is due. The score shows that the earlier fields are still read.
    /// </summary>
    [Fact]
    public void EndMessage_without_the_Limited_flag_is_read_as_not_limited()
    {
        var end = new EndMessage();
        _reader.Load([25, 0, 251, 255, 255, 255, 255, 0, 0]);
        end.Deserialize(_reader);

        Assert.Equal((25, false), (end.Score, end.Limited));
    }

    [Fact]
    public void Compression_is_lossless_and_shrinks_repeated_network_data()
    {
        // Both ends learn from the data that passes through them, so the player must decompress
        // each chunk once, in the order in which the server compressed it.
        var (server, player, random) = (new PredictiveCompression(), new PredictiveCompression(), new Random(1));
        for (var chunk = 0; chunk < 300; chunk++)
        {
            _writer.Reset();
            for (var frames = random.Next(20); frames >= 0; frames--)
            {
                var start = Frames.Open(_writer, ControlMessageType.ObjectUpdate);
                var message = new byte[random.Next(20)];
                random.NextBytes(message);
                _writer.WriteBytes(message);
                Frames.Close(_writer, start);
            }
            Send();
        }
        Send();

        // The writer still holds the last chunk, which has now been sent twice. The third time it
        // must shrink to between an eighth and a fifth of its length.
        Assert.InRange(Send(), _writer.Length / 8, _writer.Length / 5);

        int Send()
        {
            var sent = server.Compress(_writer.Written);
            Assert.Equal(_writer.Written, player.Decompress(sent));
            return sent.Length;
        }
    }

    [Fact]
    public void Decompressing_random_data_does_not_throw_or_produce_excessive_output()
    {
        // One instance handles all attempts, so whatever state the noise leaves behind is tested
        // too. The fixed seed makes a failure repeatable.
        var (player, random, noise) = (new PredictiveCompression(), new Random(1), new byte[200]);
        for (var attempt = 0; attempt < 10_000; attempt++)
        {
            random.NextBytes(noise);
            Assert.InRange(player.Decompress(noise.AsSpan(random.Next(200))).Length, 0, 8 * noise.Length);
        }
    }

    [Fact]
    public void Only_a_byte_with_the_value_1_is_read_as_true()
    {
        _reader.Load([2, 1]);
        Assert.False(_reader.ReadBoolean());
        Assert.True(_reader.ReadBoolean());
    }

    /// <summary>
    /// The lengths are -1, int.MaxValue, and 2 with a single byte left for both vectors.
    /// </summary>
    [Theory]
    [InlineData(new byte[] { 255, 255, 255, 255 })]
    [InlineData(new byte[] { 255, 255, 255, 127 })]
    [InlineData(new byte[] { 2, 0, 0, 0, 1 })]
    public void Array_with_an_impossible_length_is_rejected(byte[] bytes)
    {
        _reader.Load(bytes);
        Assert.Throws<ArgumentOutOfRangeException>(() => new Vector3ArraySerializer().Deserialize(_reader));
    }

    [Fact]
    public void Move_order_with_thousands_of_nodes_is_rejected()
    {
        // Unlike the impossible lengths above, all 5000 nodes are really present in the data, so
        // the reader has to limit the count itself.
        new MoveActionMessage { Data = new MoveActionData([5], [.. Enumerable.Repeat("?", 5000)]) }.Serialize(_writer);
        _reader.Load(_writer.Written);

        Assert.Throws<ArgumentOutOfRangeException>(() => new MoveActionMessage().Deserialize(_reader));
    }
}
