using Engine;
using Engine.Content;
using Engine.Loop;
using Logging;
using Microsoft.Extensions.Time.Testing;
using Qel.Modules;
using Taloran.Client.App;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Client;
using Taloran.Client.Metagame.Model;
using Taloran.Client.Views.Core;
using Taloran.Client.Views.Home;

namespace Taloran.Benchmarks.Career;

/// <summary>The game on a player's device, without screens: it speaks with real servers, in a time that is turned by hand.</summary>
internal sealed class CareerDevice : IDisposable
{
    private const double Frame = 0.01;
    private const double LongestWait = 120;

    private readonly FakeTimeProvider _clock = new(new DateTimeOffset(2027, 1, 4, 8, 0, 0, TimeSpan.Zero));
    private readonly CareerServer _server;
    private readonly GameServers _servers;
    private readonly HostScope _occupation;
    private readonly Random _random = new(3);
    private readonly double _killChance;

    /// <param name="killChance">How likely the server is killed during a request.</param>
    public CareerDevice(ContentLibrary library, double killChance)
    {
        _killChance = killChance;
        _server = new CareerServer(_clock.GetUtcNow());
        _servers = new GameServers(_server.Settings);
        Host = new EngineHost(new HostSettings { Clock = _clock, Web = _servers, StepLength = 1, Log = new Log(null) { Lowest = LogKind.Warning } });
        Host.Seed(1);
        Host.Log.Received += OnLog;
        Host.Preferences.Set("AppDateTimeServerOffset", "00:00:00");
        _occupation = Host.Enter();
        ModuleStartUp.Register(Host);
        Battles = BattleFactories.Create(library);
        Host.StartUp.Run(() => ClientSetup.Prepare(Host, library));
        Session = new MetagameSession(_servers.CreateClient(), Battles.Profiles, static _ => { });
        Session.Lost += () => Session.Client.TryReconnect(int.MaxValue);
        Session.FailedToLoad += () => Session.Client.Reconnect();
        var watcher = new ChestWatcher();
        watcher.Setup(Session.Caches.PlayerCache, Session.Caches.ChestCache, Session.Configs.ChestConfig);
        Host.Build("Watcher", place => place.Add(watcher));
        Session.Client.Connect();
        Wait(() => Session.IsLoaded);
    }

    public EngineHost Host { get; }

    public MetagameSession Session { get; }

    public BattleFactories Battles { get; }

    public DateTimeOffset Now => _clock.GetUtcNow();

    public int Kills => _server.Kills;

    /// <summary>Everything that should not happen: faults, refusals of what the client believed possible, and different opinions on what the player has.</summary>
    public List<string> Errors { get; } = [];

    /// <summary>Lets time pass here and at the servers.</summary>
    public void Pass(TimeSpan time)
    {
        _clock.Advance(time);
        _server.GoTo(Now);
        Host.Advance(time.TotalSeconds);
    }

    /// <summary>Asks for something and waits for the end of it; false when it came to nothing because the servers were gone.</summary>
    public bool Do(Action<Action> ask)
    {
        if (_random.NextDouble() < _killChance)
            _server.Kill(TimeSpan.FromMilliseconds(_random.NextDouble() * 3));
        var done = false;
        ask(() => done = true);
        Wait(() => done || !Session.IsLoaded);
        Wait(() => Session.IsLoaded);
        return done;
    }

    public void Wait(Func<bool> condition)
    {
        var end = Now.AddSeconds(LongestWait);
        while (!condition())
        {
            if (Now > end)
                throw new TimeoutException("The servers do not answer.");
            // Answers take a moment of real time, and only sometimes need the other one.
            Thread.Sleep(0);
            Pass(TimeSpan.FromSeconds(Frame));
        }
    }

    /// <summary>Starts the game anew, and compares what the player had with what the servers say.</summary>
    public void Restart()
    {
        var before = Describe(Session.Caches);
        Session.Client.ForceDisconnect();
        Wait(() => !Session.IsLoaded);
        Wait(() => Session.IsLoaded);
        var after = Describe(Session.Caches);
        foreach (var (mine, theirs) in before.Zip(after).Where(static pair => pair.First != pair.Second))
            Errors.Add($"the device says {mine}, the servers say {theirs}");
    }

    public void Dispose()
    {
        Session.Destroy();
        _occupation.Dispose();
        Host.Dispose();
        _servers.Dispose();
        _server.Dispose();
    }

    private static string[] Describe(CacheCollection caches)
    {
        var (player, chests) = (caches.PlayerCache, caches.ChestCache);
        return
        [
            $"soft {player.Soft} hard {player.Hard} score {player.Score} experience {player.Experience} victories {player.Victories} of {player.GamesPlayed}",
            $"cards {string.Join(' ', caches.CollectionCache.Collection.Select(static card => $"{card.CardId}:{card.Level}:{card.Amount}"))}",
            $"deck {string.Join(' ', caches.CollectionCache.Deck.Select(static slot => $"{slot.SlotId}:{slot.Card.CardId}"))}",
            $"chests {string.Join(' ', AllChests(chests).Select(static slot => $"{slot.Category}:{slot.SlotId}:{slot.ChestId}:{slot.Arena}:{ChestSlot.GetChestState(slot)}").Order(StringComparer.Ordinal))}",
            $"keys {chests.VictoryChestHelper!.Keys} piggy bank {caches.PiggyBankCache.PiggyBank!.Level}:{caches.PiggyBankCache.PiggyBank.Points}",
        ];
    }

    private static IEnumerable<ChestSlot> AllChests(ChestCache chests) => [.. chests.FreeChests, .. chests.VictoryChests, .. chests.MatchChests, .. chests.StoreChests];

    private void OnLog(LogEntry entry)
    {
        // A request that the servers were killed during fails without anybody's fault.
        if (entry.Kind == LogKind.Exception || entry.Text.Contains("KAR-", StringComparison.Ordinal))
            Errors.Add($"{entry.Text} {entry.StackTrace}");
    }
}
