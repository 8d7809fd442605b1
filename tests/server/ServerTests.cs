using Engine;
using Engine.Tests;
using Logging;
using NQuenda;
using NQuenda.Protos;
using Qel;
using Taloran.Benchmarks.Battles;
using Taloran.Networking.Messages;
using Taloran.Server.Matchmaker;
using Taloran.Server.Quenda;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Factory;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Networking;
using Taloran.Shared.Game.Networking.Net;
using Taloran.Shared.Game.Networking.Transport;
using Taloran.Shared.Protos;
using static Taloran.Shared.Protos.Result;
using Player = Taloran.Shared.Game.Model.Player;
using Profile = Taloran.Shared.Protos.Profile;
using Reward = Taloran.Shared.Protos.Reward;

namespace Taloran.Server.Tests;

/// <summary>Tests a server and its players in one process, with simulated time.</summary>
public sealed class ServerTests : IDisposable, IStatusForwarder
{
    private static readonly GameData Game = NetworkBattle.Load();

    private readonly EngineHost _host = new(new HostSettings { StepLength = Clock.TickSize, Log = new Log(null) });
    private readonly MemoryNetwork _network = new(latency: 0.03f);
    private readonly List<RemotePlayer> _players = [];
    private readonly List<string> _logLines = [];
    private readonly List<string> _statuses = [];
    private readonly List<EndMatchRequest> _reports = [];
    private readonly List<MissMatchRequest> _noShowReports = [];
    private readonly LocalCluster _cluster = new();
    private readonly CallTracker _calls;
    private QuendaCluster _accounts;
    private string _responseCode = "";
    private readonly ServerDelegate _server;

    public ServerTests()
    {
        _host.Seed(1);
        _host.Log.Received += entry => _logLines.Add(entry.Text);
        var defines = new Defines(static variable => variable == "SERVER_ID" ? "battles" : null);
        _calls = new CallTracker(_cluster.CreateMember("metagame"));
        var quenda = new QuendaServer(defines, _calls);
        _server = new ServerDelegate(Game, defines, quenda, this, _network.CreateTransport);
        _host.Build("Server", root => root.Add(_server));
        quenda.Initialize().Wait();
        _accounts = StartAccounts();
        Run(0.2);
    }

    void IStatusForwarder.SendReady() => _statuses.Add("ready");

    void IStatusForwarder.SendOccupied() => _statuses.Add("occupied");

    void IStatusForwarder.SendTerminated() => _statuses.Add("terminated");

    public void Dispose()
    {
        _players.ForEach(static player => player.Dispose());
        _host.Dispose();
    }

    [Fact]
    public void Server_runs_one_battle_after_another_and_reports_the_results()
    {
        for (var battle = 0; battle < 2; battle++)
        {
            var (home, visitor) = StartBattle();
            Run(45);
            Assert.All(_players, player =>
                Assert.Equal(
                    (GameplayStatus.Running, BuildInfoData.Of(_host)!.BuildNumber),
                    (player.Gameplay.Status, player.Gameplay.SimulationVersion)));
            GiveUp(visitor);
            Run(3);

            Assert.Equal((GameplayResult.Victory, GameplayResult.Defeat), (home.Result, visitor.Result));
            Assert.Equal((30, 12, 2, "wooden"), (home.Reward!.Score, home.Reward.SoftCurrency, home.Reward.ChestArena, home.Reward.ChestType));
            Assert.Equal((-20, 0, -1), (visitor.Reward!.Score, visitor.Reward.SoftCurrency, visitor.Reward.ChestArena));
            Run(12);
            _players.Clear();
        }
        Assert.DoesNotContain(_logLines, static line => line.Contains("rror"));
        // The server reports "ready" again when it notices that the account server has joined.
        Assert.Equal(["ready", "ready", "occupied", "ready", "occupied", "ready"], _statuses);
        Assert.Equal(2, _reports.Count);
        var report = _reports[0];
        Assert.Equal((2, report.Players[0].Reward), (report.Players.Count, DescribePlayer("Rowan", 1).Reward));
        Assert.Equal(
            ("Rowan", 100, 1, Won),
            (report.Players[0].Profile.Id, report.Players[0].Profile.Score, report.Players[0].Profile.Level, report.Players[0].Result));
        Assert.Equal(("Maelis", Lost), (report.Players[1].Profile.Id, report.Players[1].Result));
        // These are the levels in the players' accounts, not the displayed ones.
        Assert.Equal(DescribePlayer("Rowan", 1).Profile.Deck, report.Players[0].Profile.Deck.Take(2));
    }

    [Theory]
    [InlineData("closed", 1)]
    [InlineData("open", 0)]
    [InlineData("taken", 0)]
    [InlineData("unused", 0)]
    public void Server_warns_once_if_no_player_ever_reaches_its_port(string port, int warnings)
    {
        if (port == "taken")
            _network.CreateTransport().Listen(7788, 1);
        // In each of these battles, a player cancels during the setup.
        if (port == "unused")
            _responseCode = ApiErrorCodes.Cancelled;
        if (port == "open")
        {
            var (_, visitor) = StartBattle();
            Run(5);
            GiveUp(visitor);
            Run(20);
        }
        for (var battle = 0; battle < 2; battle++)
        {
            CreateMatch();
            Run(20);
        }

        Assert.Equal(port == "taken", _logLines.Exists(static line => line.Contains("Unable to start server on port 7788.")));
        Assert.Equal(warnings, _logLines.Count(static line => line.Contains("WARN") && line.Contains("UDP port 7788")));
        Assert.Equal(port != "taken", _noShowReports.Count > 0);
    }

    [Theory]
    [InlineData(5)]
    [InlineData(70)]
    [InlineData(600)]
    public void Battle_result_is_delivered_soon_after_the_account_server_returns(double seconds)
    {
        var (_, visitor) = StartBattle();
        Run(5);
        StopAccounts();
        GiveUp(visitor);
        Run(seconds);
        _accounts = StartAccounts();
        Run(5);

        Assert.Single(_reports);
    }

    [Fact]
    public void Battle_server_resends_results_of_unknown_players_for_only_an_hour()
    {
        _responseCode = "TVR-421";
        var (_, visitor) = StartBattle();
        Run(5);
        GiveUp(visitor);
        Run(3500);
        _reports.Clear();
        Run(30);
        Assert.NotEmpty(_reports);
        Run(100);
        _reports.Clear();
        Run(30);

        Assert.Empty(_reports);
    }

    [Theory]
    [InlineData("", true)]
    [InlineData("KAR-404", true)]
    [InlineData("TVR-503", false)]
    [InlineData("a fault", false)]
    public void Battle_result_is_resent_until_it_is_recorded_or_permanently_rejected(string code, bool isFinal)
    {
        _responseCode = code;
        var (_, visitor) = StartBattle();
        Run(5);
        GiveUp(visitor);
        Run(60);
        Assert.InRange(_reports.Count, isFinal ? 1 : 14, isFinal ? 1 : 16);
        _responseCode = "";
        _reports.Clear();
        Run(20);

        Assert.Equal(isFinal ? 0 : 1, _reports.Count);
        Assert.InRange(_logLines.Count(static line => line.Contains("The result of")), code.Length == 0 ? 0 : 1, 1);
    }

    [Fact]
    public void Quick_victory_earns_a_smaller_reward()
    {
        foreach (var (length, score) in new[] { (35, 1), (45, 30) })
        {
            var (home, visitor) = StartBattle();
            Run(length);
            GiveUp(visitor);
            Run(12);

            Assert.Equal((score, -20), (home.Reward!.Score, visitor.Reward!.Score));
            Assert.Equal((score, score == 1, false), (_reports[^1].Players[0].Reward.ScoreWon, _reports[^1].Players[0].Quick, _reports[^1].Players[1].Quick));
            _players.Clear();
        }
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Stopped_server_waits_up_to_ten_seconds_to_deliver_its_battle_result(bool returns)
    {
        var (_, visitor) = StartBattle();
        Run(5);
        StopAccounts();
        GiveUp(visitor);
        Run(1);

        using (_host.Enter())
            _host.Application.Quit();
        var quit = _host.Time;
        Run(5);
        Assert.False(_host.Application.Ended);
        if (returns)
            _accounts = StartAccounts();
        Poll.Until(() => _host.Application.Ended, () => Run(0.1));

        Assert.Equal(returns ? 1 : 0, _reports.Count);
        Assert.InRange(_host.Time - quit, 5, 11);
        Assert.Equal("terminated", _statuses[^1]);
    }

    [Fact]
    public void Graceful_shutdown_waits_until_the_battle_result_is_delivered()
    {
        var (_, visitor) = StartBattle();
        Run(5);
        StopAccounts();
        GiveUp(visitor);
        Run(12);
        // The battle is over, but its result has not been delivered yet.
        using (_host.Enter())
            _server.Terminate();
        Run(5);
        Assert.False(_host.Application.Ended);
        _accounts = StartAccounts();

        Poll.Until(() => _host.Application.Ended, () => Run(0.1));
        Assert.Single(_reports);
    }

    [Fact]
    public void Player_needs_a_valid_token_to_join_and_tokens_are_never_logged()
    {
        var matchResponse = CreateMatch();
        Join(matchResponse, 0);
        var unknown = Join(matchResponse, 1, "guess");
        Run(1);
        Assert.False(unknown.Client.Connected);
        unknown.Dispose();
        _players.Remove(unknown);

        // A client that connected with a valid token must also join with a valid one.
        using var impostor = new EngineHost(new HostSettings { Log = new Log(null) });
        using (impostor.Enter())
        {
            var client = new NetClient(_network.CreateTransport(), "localhost", 7788, Game.NetworkClockPrefab, static () => null);
            client.Connect(matchResponse.Players[1].MatchToken);
            foreach (var (token, isKnown) in (IEnumerable<(string, bool)>)[("guess", false), (matchResponse.Players[1].MatchToken, true)])
            {
                Pass();
                client.Send(NetworkMessageType.Join, new JoinMessage { MatchToken = token });
                Pass();
                Assert.Equal(isKnown, client.NetworkClock != null);
            }
            client.Shutdown();
        }
        Run(3);
        var player = Join(matchResponse, 1);
        Run(2);

        Assert.Equal(GameplayStatus.Running, player.Gameplay.Status);
        Assert.Contains(_logLines, static line =>
            line.Contains("WARN") && line.EndsWith("Player failed to join: Player not authorized", StringComparison.Ordinal));
        Assert.DoesNotContain(_logLines, line => line.Contains("guess") || matchResponse.Players.Any(known => line.Contains(known.MatchToken)));

        void Pass()
        {
            for (var i = 0; i < 5; i++)
            {
                impostor.Advance(Clock.TickSize);
                Run(Clock.TickSize);
            }
        }
    }

    [Fact]
    public void Battle_is_cancelled_and_a_no_show_reported_if_a_player_does_not_join()
    {
        var matchResponse = CreateMatch();
        var player = Join(matchResponse, 0);
        Run(7.7);
        Assert.False(player.FailedToStart);
        Run(0.5);
        Assert.True(player.FailedToStart);

        Assert.NotNull(CreateMatch());
        Poll.Until(() => _noShowReports.Count == 1, () => Run(0.1));
        Assert.Equal(new MissMatchRequest { MatchId = matchResponse.MatchId, Present = { "Rowan" }, Absent = { "Maelis" } }, _noShowReports[0]);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    public void Leaving_before_the_start_only_loses_the_battle_if_both_have_joined(int leaver)
    {
        var matchResponse = CreateMatch();
        RemotePlayer[] players = [Join(matchResponse, 0), Join(matchResponse, 1)];
        players[leaver].Client.OnConnected += () => GiveUp(players[leaver]);
        Run(10);

        // If the second player leaves, both have already joined, so the first player wins.
        Assert.Equal((leaver == 0, leaver == 0 ? null : GameplayResult.Victory), (players[1 - leaver].FailedToStart, players[1 - leaver].Result));
        Assert.Equal(leaver == 0 ? ["Rowan"] : [], _noShowReports.SelectMany(static report => report.Absent));
    }

    [Fact]
    public void Player_who_was_offline_for_ten_seconds_can_still_give_up()
    {
        var (home, visitor) = StartBattle();
        Run(5);
        _players.Remove(visitor);
        Run(10);
        GiveUp(visitor);
        _players.Add(visitor);
        Run(3);

        Assert.Equal(GameplayResult.Victory, home.Result);
    }

    [Fact]
    public void Player_who_rejoins_a_running_battle_sees_its_current_state()
    {
        var matchResponse = CreateMatch();
        var (home, visitor) = (Join(matchResponse, 0), Join(matchResponse, 1));
        Run(10);
        home.Dispose();
        _players.Remove(home);
        Run(3);
        var returned = Join(matchResponse, 0);
        Run(2);

        Assert.Equal((GameplayStatus.Running, GameplayStatus.Running), (returned.Gameplay.Status, visitor.Gameplay.Status));
        Assert.InRange(returned.ShownTick, visitor.ShownTick - 1, visitor.ShownTick + 1);
    }

    [Fact]
    public void Graceful_shutdown_waits_for_the_battle_to_end_and_accepts_no_new_one()
    {
        var (home, visitor) = StartBattle();
        Run(2);
        using (_host.Enter())
            _server.Terminate();
        Run(5);
        Assert.False(_host.Application.Ended);
        GiveUp(visitor);
        Run(3);
        Assert.NotNull(home.Reward);
        Assert.Contains("This server is shutting down.", Assert.Throws<QuendaException>(CreateMatch).Message);
        Run(10);

        Assert.True(_host.Application.Ended);
        Assert.Equal("terminated", _statuses[^1]);
    }

    [Fact]
    public void Battle_requested_while_the_previous_one_is_ending_starts_afterwards()
    {
        var (_, visitor) = StartBattle();
        Run(5);
        GiveUp(visitor);
        Run(5);
        var next = StartBattle();
        Run(4);
        Assert.Equal(GameplayStatus.Waiting, next.Home.Gameplay.Status);
        Run(4);

        Assert.Equal((GameplayStatus.Running, GameplayStatus.Running), (next.Home.Gameplay.Status, next.Visitor.Gameplay.Status));
    }

    [Fact]
    public void Player_who_rejoins_after_the_battle_has_ended_sees_it_as_aborted()
    {
        var matchResponse = CreateMatch();
        Join(matchResponse, 0);
        var visitor = Join(matchResponse, 1);
        Run(5);
        GiveUp(visitor);
        Run(1);
        var late = Join(matchResponse, 0);
        Run(9);

        Assert.Equal(GameplayStatus.Aborted, late.Gameplay.Status);
    }

    [Fact]
    public void Battle_is_aborted_for_both_players_when_the_server_is_stopped()
    {
        StartBattle();
        Run(5);
        using (_host.Enter())
            _host.Application.Quit();
        Run(0.5);

        Assert.All(_players, static player => Assert.Equal(GameplayStatus.Aborted, player.Gameplay.Status));
        Assert.Equal("terminated", _statuses[^1]);
    }

    [Fact]
    public void Server_accepts_only_one_battle_at_a_time()
    {
        CreateMatch();

        Assert.Contains("Only one match allowed at a time.", Assert.Throws<QuendaException>(CreateMatch).Message);
    }

    private void StopAccounts() => _accounts.Terminate().Wait();

    private QuendaCluster StartAccounts()
    {
        var accounts = new QuendaCluster(_cluster.CreateMember("game"));
        accounts.RegisterRemote<EndMatchRequest, SimpleResponse>("matchRemote.endMatch", report =>
        {
            lock (_reports)
                _reports.Add(report);
            return _responseCode == "a fault"
                ? throw new InvalidOperationException(_responseCode)
                : Task.FromResult(new SimpleResponse { Code = _responseCode });
        });
        accounts.RegisterRemote<MissMatchRequest, SimpleResponse>("matchRemote.missMatch", report =>
        {
            lock (_noShowReports)
                _noShowReports.Add(report);
            return Task.FromResult(new SimpleResponse { Code = _responseCode });
        });
        accounts.Initialize(new NQuenda.Server("accounts", "metagame", """{ "stack": "default" }""", "here"), static (_, _) => { }).Wait();
        return accounts;
    }

    private static void GiveUp(RemotePlayer player)
    {
        using var occupation = player.Host.Enter();
        var validation = default(Shared.Game.Actions.GiveUpValidation);
        Assert.NotNull(player.Gameplay.Scheduler.Schedule(default(Shared.Game.Actions.GiveUpActionData), ref validation));
    }

    private (RemotePlayer Home, RemotePlayer Visitor) StartBattle()
    {
        var matchResponse = CreateMatch();
        return (Join(matchResponse, 0), Join(matchResponse, 1));
    }

    private CreateMatchResponse CreateMatch()
    {
        var request = new CreateMatchRequest { Player = DescribePlayer("Rowan", 1), Opponent = DescribePlayer("Maelis", 2) };
        var matchResponse = _accounts.Rpc<CreateMatchResponse>("battles", new Route("gameRemote", "createMatch"), request);
        // The call runs on other threads. No simulated time may pass until it has finished.
        while (!matchResponse.IsCompleted)
            _host.Advance(0);
        // The server opens its port in the next frame.
        Run(0.2);
        return matchResponse.GetAwaiter().GetResult();
    }

    private static CreateMatchRequest.Types.Player DescribePlayer(string name, int arena) => new()
    {
        Profile = new Profile
        {
            Id = name,
            Name = name,
            Locale = "XX",
            Score = 100,
            Level = 1,
            Deck = { new Profile.Types.Card { Id = "swordsman", Level = 1 }, new Profile.Types.Card { Id = "champion", Level = 4 } },
        },
        Reward = new Reward { ScoreWon = 30, ScoreLost = -20, Soft = 12, Chest = new Reward.Types.Chest { Category = "match", Type = "wooden", Arena = 2 } },
        QuickReward = new Reward { ScoreWon = 1, ScoreLost = -20 },
        Arena = arena,
    };

    private RemotePlayer Join(CreateMatchResponse matchResponse, int index, string? token = null)
    {
        var (own, other) = (matchResponse.Players[index], matchResponse.Players[1 - index]);
        var host = new EngineHost(new HostSettings { StepLength = 1f / 60, Log = new Log(null) });
        using var occupation = host.Enter();
        var profiles = new ProfileFactory(new CardFactory(Game.CardDataset));
        var data = Game.MatchDataset.MultiplayerMatch;
        var match = new Match(
            data, Game.MapDataset.Find(matchResponse.Map), DateTime.UnixEpoch,
            new Player((Team)own.Team, data.Player, profiles.CreatePlayer(own.Profile.Name, "XX", 0, 1, own.Profile.Deck.AsKeys())),
            new Player((Team)other.Team, data.Player, profiles.CreatePlayer(other.Profile.Name, "XX", 0, 1, other.Profile.Deck.AsKeys())));
        var player = new RemotePlayer(host, Game, match, (Team)own.Team, token ?? own.MatchToken, _network.CreateTransport(), 7788);
        _players.Add(player);
        return player;
    }

    private void Run(double seconds)
    {
        for (var tick = 0; tick < seconds / Clock.TickSize; tick++)
        {
            _host.Advance(Clock.TickSize);
            Poll.Until(() => !_calls.IsBusy);
            _players.ForEach(static player => player.Tick());
        }
    }

    /// <summary>
    /// Shows whether one of the server's calls is still running. Calls use other threads, and no simulated time may pass until they
    /// have finished.
    /// </summary>
    private sealed class CallTracker(IClusterNative member) : IClusterNative
    {
        private int _pending;

        public bool IsBusy => Volatile.Read(ref _pending) > 0;

        public Task<bool> Initialize(
            NQuenda.Server self, Func<Request, Task<Response>> answer, Action<ServiceDiscoveryAction, NQuenda.Server> onServer) =>
            member.Initialize(self, answer, onServer);

        public Task<Response> Rpc(string serverId, Request request, CancellationToken token)
        {
            Interlocked.Increment(ref _pending);
            var completion = new TaskCompletionSource<Response>();
            member.Rpc(serverId, request, token).ContinueWith(
                response =>
                {
                    // The caller receives the response before the call counts as finished.
                    completion.SetFromTask(response);
                    Interlocked.Decrement(ref _pending);
                },
                TaskScheduler.Default);
            return completion.Task;
        }

        public Task Terminate() => member.Terminate();
    }
}
