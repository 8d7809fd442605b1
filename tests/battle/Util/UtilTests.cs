using System.Numerics;
using Engine;
using Taloran.Shared.Util;
using Utils = Taloran.Shared.Game.Util.Utils;

namespace Taloran.Battle.Tests.Util;

public sealed class UtilTests
{
    [Fact]
    public void Random_picks_match_their_weights_and_repeat_with_the_same_seed()
    {
        Assert.Equal(Pick(7), Pick(7));
        Assert.NotEqual(Pick(7), Pick(8));
        var picks = Pick(9);
        Assert.DoesNotContain("never", picks);
        Assert.InRange(picks.Count(pick => pick == "often"), 2850, 3150);
        Assert.Null(Array.Empty<string>().RandomElement());

        static List<string?> Pick(int seed)
        {
            using var host = new EngineHost();
            host.Seed(seed);
            using var _ = host.Enter();
            string[] items = ["never", "often", "rarely"];
            return [.. Enumerable.Range(0, 4000).Select(_ => items.RandomWeightedElement(item => item switch { "often" => 3, "rarely" => 1, _ => -1 }))];
        }
    }

    [Theory]
    [InlineData("example:80", "example", 80)]
    [InlineData("example", "example", 0)]
    [InlineData("example:abc", "example", 0)]
    [InlineData("a:1:2", "a", 1)]
    public void Server_address_is_parsed_into_a_host_and_an_optional_port(string address, string host, int port)
    {
        var url = new NetworkUrl(address);
        Assert.Equal((host, port), (url.Host, url.Port));
    }

    [Theory]
    [InlineData(1, 1, 1)]
    [InlineData(2, 2, 3)]
    [InlineData(3, 4, 7)]
    [InlineData(40, 4, 7)]
    public void Retry_delay_grows_with_each_attempt_up_to_a_limit(int retry, int least, int most)
    {
        for (var i = 0; i < 50; i++)
            Assert.InRange(NetworkUtils.CalculateRetryBackoff(retry, cap: 8), least, most);
    }

    [Fact]
    public void Circular_buffer_returns_the_latest_values_and_their_standard_deviation()
    {
        var buffer = new CircularBuffer<float>(3);
        buffer.Fill(1);
        buffer.Add(2);
        buffer.Add(4);
        buffer.Add(4);
        buffer.Add(2);
        Assert.Equal([4, 4, 2], buffer);
        Assert.Equal(0.9428f, buffer.StdDev(), 0.0001f);
    }

    [Theory]
    [InlineData(0, 0, 0, 17.25f)]
    [InlineData(-0.5f, -0.5f, -5, 0)]
    [InlineData(0.5f, 0.5f, 5, 34.5f)]
    public void Map_coordinates_are_converted_to_world_positions_and_back(float across, float along, float x, float z)
    {
        var world = Utils.WorldFromNormalizedPositionFromCenter(new Vector2(across, along));
        Assert.Equal(new Vector3(x, 0, z), world);
        Assert.Equal(new Vector2(across, along), Utils.NormalizeWorldPositionFromCenter(world));
    }

    [Theory]
    [InlineData(95, 90)]
    [InlineData(5, 10)]
    [InlineData(50, 50)]
    public void Box_is_moved_only_as_far_as_necessary_to_fit_into_an_area(float from, float to) => Assert.Equal(
        new Vector3(to, 50, 3),
        Utils.AdaptPositionToBounds(new Box(Vector2.Zero, new Vector2(100)), new Vector3(from, 50, 3), new Vector2(20, 10), Vector2.One));
}
