using System.Text;
using Orvalis.Platform.Threading;

namespace Orvalis.Platform.Tests;

/// <summary>A game's own code may fail wherever the platform calls it, and costs only what it was called for.</summary>
public sealed class FaultTests : IDisposable
{
    private readonly TestWorld _world = new TestWorld().WithAccounts();

    public void Dispose() => _world.Dispose();

    [Fact]
    public void Fields_that_nobody_can_write_are_logged_as_their_text()
    {
        var logger = _world.Build(static builder => builder.WithLoggerOptions(new PlatformLoggerOptions { LogUploadIntervalInSeconds = 5 })).Logger;

        logger.WithField("knot", new Knot()).WithField("stream", Stream.Null).WithField("call", (Action)Dispose).WithField("stairs", new Stairs()).LogWarning("{0} are tied", objects: "Knots");
        _world.Host.Advance(0.1);

        var written = _world.Written.ToString();
        Assert.Contains("Knots are tied\n", written);
        Assert.Contains("\"knot\": \"a knot\"", written);
        Assert.Contains("\"call\": \"System.Action\"", written);
        Assert.Contains("\"stairs\": \"no end\"", written);
        _world.Run(() => _world.Host.Application.SetPaused(true));
        var upload = Assert.Single(_world.Sent, static sent => sent.Address.AbsolutePath == "/v1/flush");
        Assert.Contains("a knot", Encoding.ASCII.GetString(Convert.FromBase64String(Encoding.ASCII.GetString(upload.Body).Trim('"'))));
    }

    [Fact]
    public void All_listeners_hear_the_news_though_one_of_them_throws()
    {
        using var phone = new SlowPhone();
        _world.Host.Phone.Register("com.orvalisgroup.platform.PlatformIdentification", phone);
        var tracking = new TrackingTransparencyService(new PlatformThreading(_world.Host), _world.Host.Phone);
        var heard = new List<string>();
        tracking.OnStatusResolved += status => heard.Add($"first {status}");
        tracking.OnStatusResolved += static _ => throw new InvalidOperationException("no");
        tracking.OnStatusResolved += status => heard.Add($"third {status}");

        phone.Answer.Set();

        _world.Until(() => tracking.Status == TrackingTransparencyStatus.Granted && heard.Count > 1);
        Assert.Equal(["first Granted", "third Granted"], heard);
    }

    [Fact]
    public void Nobody_waits_for_the_id_of_a_phone_that_cannot_tell_it()
    {
        _world.Host.Phone.Register("com.orvalisgroup.platform.PlatformIdentification", new object());
        var tracking = new TrackingTransparencyService(new PlatformThreading(_world.Host), _world.Host.Phone);

        _world.Until(() => tracking.Status == TrackingTransparencyStatus.Denied);
    }

    private sealed class Knot
    {
        public Knot Itself => this;

        public override string ToString() => "a knot";
    }

    private sealed class Stairs
    {
        public Stairs Next => new();

        public override string ToString() => "no end";
    }

    private sealed class SlowPhone : IDisposable
    {
        public ManualResetEventSlim Answer { get; } = new();

        public string GetAdId()
        {
            Answer.Wait();
            return "an id";
        }

        public void Dispose() => Answer.Dispose();
    }
}
