using System.Diagnostics;
using Engine;
using Engine.Content;
using Engine.Loop;
using Logging;
using Qel.Modules;
using Taloran.Client.App;
using Taloran.Client.Metagame.Client;
using Taloran.Client.Views.Core;
using Taloran.Client.Views.Home;

namespace Taloran.Benchmarks.Career;

/// <summary>A headless client that uses real servers. The benchmark controls the time of both.</summary>
internal sealed class CareerDevice : IDisposable
{
    private const double Frame = 0.01;

    private static readonly TimeSpan MaxWait = TimeSpan.FromSeconds(60);

    private readonly Clock _clock = new();
    private readonly CareerServer _server;
    private readonly GameServers _servers;
    private readonly HostScope _hostScope;
    private readonly Random _random = new(3);
    private readonly double _killChance;

    /// <param name="killChance">The probability that the server is killed during a request.</param>
    /// <param name="seed">The seed for the client's random numbers. It also shifts the start time, from which the servers derive
    /// their own random numbers.</param>
    public CareerDevice(ContentLibrary library, double killChance, int seed)
    {
        _clock.Now += TimeSpan.FromSeconds(seed);
        _killChance = killChance;
        _server = new CareerServer(_clock.GetUtcNow());
        _servers = new GameServers(_server.Settings);
        Host = new EngineHost(new HostSettings { Clock = _clock, Web = _servers, StepLength = 1, Log = new Log(null) { MinKind = LogKind.Warning } });
        Host.Seed(1 + seed);
        Host.Log.Received += OnLog;
        Host.Preferences.Set("AppDateTimeServerOffset", "00:00:00");
        _hostScope = Host.Enter();
        ModuleStartUp.Register(Host);
        Battles = BattleFactories.Create(library);
        Host.StartUp.Run(() => ClientSetup.Prepare(Host, library));
        Session = new MetagameSession(_servers.CreateClient(), Battles.Profiles, static _ => { });
        Session.Connection.PhaseChanged += OnPhaseChanged;
        var chestWatcher = new ChestWatcher();
        chestWatcher.Setup(Session.Caches.PlayerCache, Session.Caches.ChestCache);
        var piggyWatcher = new PiggyBankWatcher();
        piggyWatcher.Setup(Session.Caches.PiggyBankCache);
        Host.Build("Watchers", parent =>
        {
            parent.Add(chestWatcher);
            parent.Add(piggyWatcher);
        });
        Session.Connection.Connect();
        Wait(IsReady);
    }

    public EngineHost Host { get; }

    public MetagameSession Session { get; }

    public BattleFactories Battles { get; }

    public DateTimeOffset Now => _clock.GetUtcNow();

    /// <summary>How many times the connection was lost.</summary>
    public int Disconnects { get; private set; }

    public int Kills => _server.Kills;

    /// <summary>
    /// Everything that should not happen: errors, rejected requests that the client considered valid, and differences between the
    /// client's and the servers' data.
    /// </summary>
    public List<string> Errors { get; } = [];

    /// <summary>Advances the time of the client and the servers.</summary>
    public void Advance(TimeSpan time)
    {
        _clock.Now += time;
        _server.AdvanceTo(Now);
        Host.Advance(time.TotalSeconds);
    }

    /// <summary>Sends a request and waits until it is complete. Returns false if the connection is lost before that.</summary>
    public bool Request(Action<Action> send)
    {
        if (_random.NextDouble() < _killChance)
            _server.Kill(TimeSpan.FromMilliseconds(_random.NextDouble() * 3));
        var done = false;
        send(() => done = true);
        Wait(() => done || !Session.Connection.IsLoaded);
        Wait(IsReady);
        return done;
    }

    /// <summary>Whether the client has loaded the account and the offers.</summary>
    public bool IsReady() => Session.Connection.IsLoaded && Session.Clients.AsyncRequester.HasFinished(AsyncRequester.AsyncRequest.Offers);

    public void Wait(Func<bool> condition)
    {
        for (var watch = Stopwatch.StartNew(); !condition();)
        {
            if (watch.Elapsed > MaxWait)
                throw new TimeoutException("The servers don't respond.");
            // Yields the processor because responses take a moment of real time.
            Thread.Sleep(0);
            Advance(TimeSpan.FromSeconds(Frame));
        }
    }

    /// <summary>Reconnects, as when the player restarts the game.</summary>
    public void Reconnect()
    {
        Session.Client.ForceDisconnect();
        Wait(() => !Session.Connection.IsLoaded);
        Wait(IsReady);
    }

    /// <summary>Fault injection: sometimes drops the connection, with the same probability as killing the server.</summary>
    public void MaybeDisconnect()
    {
        if (_random.NextDouble() < _killChance)
            Session.Client.ForceDisconnect();
    }

    /// <summary>
    /// Fault injection: sometimes stops the servers for a while, with the same probability as killing them during a request.
    /// </summary>
    public void MaybeStopServers(TimeSpan time)
    {
        if (_random.NextDouble() < _killChance)
            _server.KillUntil(Now + time);
    }

    /// <summary>Reconnects and compares the client's earlier data with the servers' data.</summary>
    public void CompareWithServers()
    {
        var before = AccountSummary.Describe(Session.Caches);
        Reconnect();
        var after = AccountSummary.Describe(Session.Caches);
        foreach (var (local, remote) in before.Zip(after).Where(static pair => pair.First != pair.Second))
            Errors.Add($"the client has {local}, the servers have {remote}");
    }

    public void Dispose()
    {
        Session.Destroy();
        _hostScope.Dispose();
        Host.Dispose();
        _servers.Dispose();
        _server.Dispose();
    }

    private void OnPhaseChanged(ConnectionPhase phase)
    {
        switch (phase)
        {
            case ConnectionPhase.Offline:
                Disconnects++;
                Session.Connection.TryReconnect(int.MaxValue);
                break;
            case ConnectionPhase.Loaded:
                Session.Clients.AsyncRequester.Start();
                break;
            case ConnectionPhase.ShutOut:
                Session.Connection.Reconnect();
                break;
        }
    }

    private void OnLog(LogEntry entry)
    {
        // Ignores other messages, such as those about requests that failed because the servers were killed.
        if (entry.Kind == LogKind.Exception || entry.Text.Contains("KAR-", StringComparison.Ordinal))
            Errors.Add($"{entry.Text} {entry.StackTrace}");
    }

    /// <summary>A clock that the benchmark controls.</summary>
    private sealed class Clock : TimeProvider
    {
        private static readonly DateTimeOffset Start = new(2027, 1, 4, 8, 0, 0, TimeSpan.Zero);

        public DateTimeOffset Now { get; set; } = Start;

        public override long TimestampFrequency => TimeSpan.TicksPerSecond;

        public override DateTimeOffset GetUtcNow() => Now;

        public override long GetTimestamp() => (Now - Start).Ticks;
    }
}
