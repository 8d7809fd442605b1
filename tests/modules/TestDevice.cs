using System.Text;
using Engine;
using Engine.Services;
using Logging;

namespace Qel.Modules.Tests;

/// <summary>A player's machine whose clock the test turns, and the servers it reaches. Its memory outlives the game.</summary>
internal sealed class TestDevice : TimeProvider, IWebClient, IDisposable
{
    private static readonly DateTimeOffset Start = new(2026, 5, 1, 12, 0, 0, TimeSpan.Zero);
    private readonly string _folder = Directory.CreateTempSubdirectory("modules-").FullName;
    private TimeSpan _elapsed = TimeSpan.FromHours(3);

    public TestDevice() => Host = StartHost();

    public EngineHost Host { get; private set; }

    /// <summary>How much the machine's clock is ahead of the real time.</summary>
    public TimeSpan ClockError { get; set; }

    /// <summary>The real time.</summary>
    public DateTime Now => (Start + _elapsed).UtcDateTime;

    /// <summary>What the servers answer; without an answer the network seems to be down.</summary>
    public Func<WebRequest, Task<WebResponse>>? Servers { get; set; }

    public List<WebRequest> Requests { get; } = [];

    public List<string> Logged { get; } = [];

    public override long TimestampFrequency => TimeSpan.TicksPerSecond;

    public static WebResponse Text(string body, int status = 200) => new(status, Encoding.UTF8.GetBytes(body), status < 400 ? null : $"HTTP {status}");

    public override DateTimeOffset GetUtcNow() => Start + _elapsed + ClockError;

    public override long GetTimestamp() => _elapsed.Ticks;

    public Task<WebResponse> Send(WebRequest request, CancellationToken token = default)
    {
        Requests.Add(request);
        return Servers?.Invoke(request) ?? Task.FromResult(new WebResponse(0, [], "Cannot connect to destination host"));
    }

    public void Answer(Func<WebRequest, WebResponse> answer) => Servers = request => Task.FromResult(answer(request));

    /// <summary>Lets time pass, with a frame for each part of it.</summary>
    public void Wait(double seconds, double frame = 0.5)
    {
        for (; seconds > 0; seconds -= frame)
        {
            _elapsed += TimeSpan.FromSeconds(Math.Min(frame, seconds));
            Host.Advance(Math.Min(frame, seconds));
        }
    }

    /// <summary>Ends the game and starts it again some time later.</summary>
    public void Restart(TimeSpan pause = default, bool crash = false)
    {
        if (!crash)
            Host.Application.Quit();
        Host.Dispose();
        _elapsed += pause;
        Host = StartHost();
    }

    public void Dispose()
    {
        Host.Dispose();
        Directory.Delete(_folder, recursive: true);
    }

    private EngineHost StartHost()
    {
        var log = new Log(null);
        log.Received += entry => Logged.Add(entry.Text);
        return new EngineHost(new HostSettings { Clock = this, Web = this, DataFolder = _folder, Log = log });
    }
}
