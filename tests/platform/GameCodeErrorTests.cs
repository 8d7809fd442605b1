using System.Text;
using Orvalis.Platform.Threading;

namespace Orvalis.Platform.Tests;

/// <summary>The game's own code can throw wherever the platform calls it. Nothing else must be affected.</summary>
public sealed class GameCodeErrorTests : IDisposable
{
    private readonly TestWorld _world = new TestWorld().WithAccounts();

    public void Dispose() => _world.Dispose();

    [Fact]
    public void Log_fields_that_cannot_be_serialised_are_written_with_ToString()
    {
        var logger = _world.Build(static builder => builder.WithLoggerOptions(new PlatformLoggerOptions { LogUploadIntervalInSeconds = 5 })).Logger;

        logger.WithField("knot", new SelfReference())
            .WithField("stream", Stream.Null)
            .WithField("call", (Action)Dispose)
            .WithField("stairs", new EndlessValue())
            .LogWarning("{0} are tied", objects: "Knots");
        _world.Host.Advance(0.1);

        var written = _world.LogOutput.ToString();
        Assert.Contains("Knots are tied\n", written);
        Assert.Contains("\"knot\": \"a knot\"", written);
        Assert.Contains("\"call\": \"System.Action\"", written);
        Assert.Contains("\"stairs\": \"no end\"", written);
        _world.Run(() => _world.Host.Application.SetPaused(true));
        var upload = Assert.Single(_world.Requests, static sent => sent.Address.AbsolutePath == "/v1/flush");
        Assert.Contains("a knot", Encoding.ASCII.GetString(Convert.FromBase64String(Encoding.ASCII.GetString(upload.Body).Trim('"'))));
    }

    [Fact]
    public void Ad_tracking_status_reaches_all_listeners_even_if_one_throws()
    {
        using var phone = new SlowPhone();
        _world.Host.Phone.Register("com.orvalisgroup.platform.PlatformIdentification", phone);
        var tracking = new TrackingTransparencyService(new PlatformThreading(_world.Host), _world.Host.Phone);
        var received = new List<string>();
        tracking.OnStatusResolved += status => received.Add($"first {status}");
        tracking.OnStatusResolved += static _ => throw new InvalidOperationException("no");
        tracking.OnStatusResolved += status => received.Add($"third {status}");

        phone.Answer.Set();

        _world.WaitUntil(() => tracking.Status == TrackingTransparencyStatus.Granted && received.Count > 1);
        Assert.Equal(["first Granted", "third Granted"], received);
    }

    [Fact]
    public void Ad_tracking_counts_as_denied_if_the_phone_returns_no_ad_id()
    {
        _world.Host.Phone.Register("com.orvalisgroup.platform.PlatformIdentification", new object());
        var tracking = new TrackingTransparencyService(new PlatformThreading(_world.Host), _world.Host.Phone);

        _world.WaitUntil(() => tracking.Status == TrackingTransparencyStatus.Denied);
    }

    private sealed class SelfReference
    {
        public SelfReference Itself => this;

        public override string ToString() => "a knot";
    }

    private sealed class EndlessValue
    {
        public EndlessValue Next => new();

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
