using System.Text;
using Engine;
using Engine.Services;
using Logging;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using Qel.Modules.Device;

namespace Orvalis.Platform.Tests;

/// <summary>A host with the servers that the platform talks to, a clock to turn by hand and a memory for all that is said.</summary>
internal sealed class TestWorld : IWebClient, IDisposable
{
    private readonly Dictionary<string, Func<WebRequest, WebResponse>> _answers = [];
    private readonly bool _ownsFolder;

    public TestWorld(string? folder = null, IWebClient? web = null, string version = "1.4.0")
    {
        _ownsFolder = folder == null;
        Folder = folder ?? Directory.CreateTempSubdirectory("platform-").FullName;
        var log = new Log(Written);
        log.Received += entry => Entries.Add(entry);
        Host = new EngineHost(new HostSettings { DataFolder = Folder, Web = web ?? this, Clock = Clock, Log = log, Version = version, ResourcesFolder = Path.Combine(Folder, "resources") });
        DeviceClasses.Register(Host);
    }

    public string Folder { get; }

    public TestClock Clock { get; } = new();

    public EngineHost Host { get; }

    public StringWriter Written { get; } = new();

    public List<LogEntry> Entries { get; } = [];

    /// <summary>All requests so far.</summary>
    public List<WebRequest> Sent { get; } = [];

    /// <summary>Lets a path of any server answer with something, as JSON unless it is an answer already.</summary>
    public TestWorld Answer(string path, Func<JObject, object?> answer) => AnswerRaw(path, request =>
    {
        var body = request.Body.Length == 0 ? [] : JObject.Parse(Encoding.UTF8.GetString(request.Body));
        return answer(body) as WebResponse ?? new WebResponse(200, Encoding.UTF8.GetBytes(JsonConvert.SerializeObject(answer(body))), null);
    });

    public TestWorld AnswerRaw(string path, Func<WebRequest, WebResponse> answer)
    {
        _answers[path] = answer;
        return this;
    }

    public static WebResponse Refuse(int status, string body = "{}") => new(status, Encoding.UTF8.GetBytes(body), $"HTTP {status}");

    public Task<WebResponse> Send(WebRequest request, CancellationToken token = default)
    {
        Sent.Add(request);
        return Task.FromResult(_answers.TryGetValue(request.Address.AbsolutePath, out var answer)
            ? answer(request)
            : new WebResponse(0, [], "Nobody answers."));
    }

    /// <summary>Builds a platform as the game does.</summary>
    public IOrvalisPlatform Build(Func<OrvalisPlatformBuilder, OrvalisPlatformBuilder>? with = null)
    {
        using var _ = Host.Enter();
        var builder = new OrvalisPlatformBuilder(new OrvalisPlatformOptions("brambletaloran"))
            .WithSingular()
            .WithConfiguration(new ConfigurationOptions(DisableFetchOnInit: true));
        return (with?.Invoke(builder) ?? builder).Build();
    }

    public void Run(Action action)
    {
        using var _ = Host.Enter();
        action();
    }

    /// <summary>Lets frames pass until something has ended.</summary>
    public T Await<T>(Func<Task<T>> begin)
    {
        Task<T> task;
        using (Host.Enter())
            task = begin();
        for (var frame = 0; !task.IsCompleted; frame++)
        {
            Assert.True(frame < 100_000, "It never ended.");
            Host.Advance(0.1);
            Thread.Yield();
        }
        return task.GetAwaiter().GetResult();
    }

    public void Dispose()
    {
        Host.Dispose();
        if (_ownsFolder)
            Directory.Delete(Folder, recursive: true);
    }
}

internal sealed class TestClock : TimeProvider
{
    private readonly List<Alarm> _alarms = [];
    private DateTimeOffset _now = new(2026, 3, 1, 12, 0, 0, TimeSpan.Zero);
    private TimeSpan _uptime = TimeSpan.FromHours(5);

    public override long TimestampFrequency => TimeSpan.TicksPerSecond;

    public override DateTimeOffset GetUtcNow() => _now;

    public override long GetTimestamp() => _uptime.Ticks;

    /// <summary>Sets the clock without time going by, as a player may.</summary>
    public void Set(TimeSpan difference) => _now += difference;

    public void Pass(TimeSpan time)
    {
        _now += time;
        _uptime += time;
        Alarm[] due;
        lock (_alarms)
            due = [.. _alarms.Where(alarm => alarm.Due <= _uptime)];
        foreach (var alarm in due)
            alarm.Ring();
    }

    public int Waiting
    {
        get
        {
            lock (_alarms)
                return _alarms.Count;
        }
    }

    public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period) => new Alarm(this, callback, state, dueTime);

    private sealed class Alarm : ITimer
    {
        private readonly TestClock _clock;
        private readonly TimerCallback _callback;
        private readonly object? _state;

        public Alarm(TestClock clock, TimerCallback callback, object? state, TimeSpan dueTime)
        {
            _clock = clock;
            _callback = callback;
            _state = state;
            Change(dueTime, Timeout.InfiniteTimeSpan);
        }

        public TimeSpan Due { get; private set; }

        public bool Change(TimeSpan dueTime, TimeSpan period)
        {
            lock (_clock._alarms)
            {
                _clock._alarms.Remove(this);
                Due = _clock._uptime + dueTime;
                if (dueTime != Timeout.InfiniteTimeSpan)
                    _clock._alarms.Add(this);
            }
            return true;
        }

        public void Ring()
        {
            Dispose();
            _callback(_state);
        }

        public void Dispose()
        {
            lock (_clock._alarms)
                _clock._alarms.Remove(this);
        }

        public ValueTask DisposeAsync()
        {
            Dispose();
            return ValueTask.CompletedTask;
        }
    }
}
