using Engine.Services;
using Google.Protobuf.WellKnownTypes;
using Qel;
using Qel.Modules;
using Qel.Modules.Device;
using Taloran.Benchmarks.Battles;
using Taloran.Benchmarks.Career;
using Taloran.Benchmarks.Cluster;
using Taloran.Client.App;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Client;
using Taloran.Client.Metagame.Model;
using Taloran.Client.Views.Core;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Protos;
using Taloran.Shared.Rules;

namespace Taloran.Client.Tests;

/// <summary>Tests that the device and the servers agree on what a player has, no matter when the connection drops.</summary>
public sealed class ConnectionLossTests : IDisposable, IIapDelegate
{
    private const string Chests = "match";
    private const string Product = "gems_pouch";
    private const string Prize = "silver";

    private static readonly Lazy<GameData> Game = new(NetworkBattle.Load);

    private readonly RealServers _servers = new(7);
    private readonly Window _window;
    private readonly BattleFactories _battles;
    private readonly MetagameSession _session;
    private readonly FaultyConnection _connection;
    private readonly List<string> _rejections = [];

    public ConnectionLossTests()
    {
        _window = new Window(_servers.CreateWebClient());
        var host = _window.Host;
        host.Log.Received += entry => _rejections.AddRange(entry.Text.Contains("KAR-", StringComparison.Ordinal) ? [entry.Text] : []);
        ModuleStartUp.Register(host);
        host.StartUp.Run(() => ClientSetup.Prepare(host, TestGame.Library));
        var money = host.Service<PlayMoney>();
        (money.Ask, money.Products) =
            (static _ => Task.FromResult(PlayMoneyAnswer.Paid), new Dictionary<string, PlayMoneyProduct> { [Product] = new("Gems", 4.99m) });
        StoreKit.SetIapDelegate(this);
        _battles = BattleFactories.Create(TestGame.Library);
        _session = new MetagameSession(_servers.Connect(new ZeroRandom()), _battles.Profiles, static _ => { });
        _connection = _servers.Connection;
        _session.Connection.PhaseChanged += phase =>
        {
            if (phase == ConnectionPhase.Offline)
                _session.Connection.TryReconnect(int.MaxValue);
            // Opens the league's prize, as players do on the home page.
            else if (phase == ConnectionPhase.Loaded && LeagueCache.GetPrizePosition > 0)
                Clients.ChestClient.RewardPlayerWithChest();
        };
        _session.Connection.Connect();
        AdvanceUntil(() => _session.Connection.IsLoaded);
    }

    private ClientFactory Clients => _session.Clients;

    [Fact]
    public void Device_and_server_agree_on_the_account_after_a_connection_loss()
    {
        var player = _session.Caches.PlayerCache;
        // Prizes, real-money purchases and battles must always count. The other actions may be lost with the connection.
        (string Name, Func<Action> Prepare, Func<int> Count, int Guaranteed)[] actions =
        [
            (
                "a prize of the league",
                PreparePrize,
                () => _session.Caches.CollectionCache.Collection.Sum(static card => card.Amount),
                _session.Configs.ChestConfig.GetChest(Prize, 1)!.TotalCards),
            ("a purchase with money", static () => static () => StoreKit.Buy(Product, "test"), () => player.Hard, 500),
            ("a purchase with gems", () => () => Clients.StoreClient.Purchase(_session.Configs.StoreConfig.GetOrder("coins_pouch")!), static () => 0, 0),
            ("a battle against a bot", FindBot, () => player.Victories, 1),
            ("a battle against a player", FindPlayer, () => player.Victories, 1),
            ("a chest", PrepareChest, static () => 0, 0),
            ("an upgrade", PrepareUpgrade, static () => 0, 0),
        ];
        (string Name, Action<Action> Drop)[] moments =
        [
            ("before the request is sent", act =>
            {
                _connection.Disconnect();
                act();
            }),
            ("before the response arrives", act =>
            {
                _connection.FaultChance = 1;
                act();
                _connection.FaultChance = 0;
                Advance(0.01);
                _connection.Disconnect();
            }),
            ("while the screen shows it", act =>
            {
                act();
                Advance(0.5);
                _connection.Disconnect();
            }),
            ("during the load", act =>
            {
                Action? once = act;
                _connection.ResponseReceived += route =>
                {
                    if (route == Routes.Authenticate.Name)
                        Interlocked.Exchange(ref once, null)?.Invoke();
                };
                _connection.Disconnect();
            }),
        ];
        var disagreements = new List<string>();
        foreach (var (action, prepare, count, guaranteed) in actions)
        {
            foreach (var (moment, drop) in moments)
            {
                var act = prepare();
                var expected = count() + guaranteed;
                drop(act);
                Advance(5);
                AdvanceUntil(() => _session.Connection.IsLoaded);
                // Guaranteed results may still be on their way if the computer is busy.
                for (var end = _window.Now.AddSeconds(30); guaranteed > 0 && count() != expected && _window.Now < end;)
                    _servers.Advance(_window, 0.1);
                var before = AccountSummary.Describe(_session.Caches);
                _session.Connection.Reload();
                AdvanceUntil(() => _session.Connection.IsLoaded);
                var after = AccountSummary.Describe(_session.Caches);
                if (count() != expected)
                    disagreements.Add($"{action}, {moment}: {count()} instead of {expected}");
                disagreements.AddRange(before.Zip(after)
                    .Where(static pair => pair.First != pair.Second)
                    .Select(pair => $"{action}, {moment}: the device says {pair.First}, the servers say {pair.Second}"));
            }
        }

        Assert.True(disagreements.Count + _rejections.Count == 0, string.Join('\n', disagreements.Concat(_rejections)));
        Assert.Empty(_window.Errors);
    }

    [Fact]
    public void Victory_counts_once_if_the_player_leaves_before_seeing_the_result()
    {
        var (battle, opponent) = StartBattle(Clients.BattleResultProcessor.BeginBattle);
        battle.GiveUp();
        battle.Players[0].Dispose();
        battle.Players.RemoveAt(0);
        Assert.True(Wait(battle, static player => player.Reward != null));
        var fought = 0;
        AdvanceUntil(() =>
        {
            opponent.Request(Routes.GetLogs, new Any(), 10, reply => fought = reply.MatchLogs.Count, Fail);
            return fought > 0;
        });
        Assert.Equal(0, _session.Caches.PlayerCache.Victories);

        Clients.BattleResultProcessor.LeaveBattle();
        AdvanceUntil(() => _session.Caches.PlayerCache.Victories > 0);
        // Leaves time for further messages, which must not count the victory again.
        Advance(1);

        Assert.Equal(1, _session.Caches.PlayerCache.Victories);
        battle.Dispose();
        opponent.Destroy();
    }

    [Fact]
    public void Two_victories_both_count_if_the_connection_drops_between_them()
    {
        var player = _session.Caches.PlayerCache;
        var (firstBattle, opponent) = StartBattle(Clients.BattleResultProcessor.BeginBattle);
        firstBattle.Players[0].Dispose();
        firstBattle.Players.RemoveAt(0);
        Clients.BattleResultProcessor.LeaveBattle();
        // The servers provide a bot sooner if no other player is online.
        opponent.Destroy();
        var winNext = FightBot();
        firstBattle.GiveUp();
        Assert.True(Wait(firstBattle, static player => player.Reward != null));
        _connection.Disconnect();
        AdvanceUntil(() => _session.Connection.IsLoaded && player.Victories == 1);

        winNext();
        AdvanceUntil(() => player.Victories == 2);
        Advance(1);
        var before = AccountSummary.Describe(_session.Caches);
        _session.Connection.Reload();
        AdvanceUntil(() => _session.Connection.IsLoaded);

        Assert.Equal(AccountSummary.Describe(_session.Caches), before);
        firstBattle.Dispose();
    }

    public void Dispose()
    {
        _session.Destroy();
        _window.Dispose();
        _servers.Dispose();
    }

    void IIapDelegate.InitializedEvent(Iap.IapEvent iapEvent)
    {
    }

    void IIapDelegate.ItemUpdateEvent(Iap.IapEvent iapEvent)
    {
    }

    void IIapDelegate.PurchaseEvent(Iap.Transaction transaction)
    {
        if (transaction.Success)
            Clients.StoreClient.ApplyOptimisticResultOfPurchase(new OrderData("", [default], _session.Configs.StoreConfig.GetIap(Product)!.Items));
    }

    private Action FindBot()
    {
        var (found, match) = FindBotMatch();
        Clients.BattleResultProcessor.BeginBattle();
        // The servers reject a victory over a bot if it comes too early.
        _servers.Advance(_window, 60);
        return () =>
        {
            var id = $"{Guid.NewGuid()}";
            Clients.BattleResultProcessor.EndBattle(id, GameplayResult.Victory, found.Reward.GetFor(GameplayResult.Victory), isReportedByServer: false);
            Clients.MatchmakingClient.EndOfflineMatch(id, match, GameplayResult.Victory);
        };
    }

    /// <summary>Starts a battle against a bot. The returned action makes the bot give up.</summary>
    private Action FightBot()
    {
        var (found, match) = FindBotMatch();
        var gameplay = _battles.Gameplays.CreateLocalGameplay(match, found.Reward.GetFor, Team.Home);
        gameplay.OnFinished += result => Clients.MatchmakingClient.EndOfflineMatch(gameplay.Id, match, result);
        Clients.BattleResultProcessor.BeginBattle(gameplay);
        gameplay.Load();
        gameplay.Start();
        AdvanceUntil(() => gameplay.Status == GameplayStatus.Running);
        // The servers reject a victory over a bot if it comes too early.
        _servers.Advance(_window, 60);
        return () => gameplay.Simulation.State.FindReferee()!.QuitterTeam = Team.Visitor;
    }

    private (OfflineMatch Found, Match Match) FindBotMatch()
    {
        OfflineMatch? found = null;
        var matchmaking = Clients.MatchmakingClient;
        matchmaking.OnOfflineMatch += Find;
        matchmaking.RequestMatch();
        AdvanceUntil(() => found != null);
        matchmaking.OnOfflineMatch -= Find;
        return (found!, _battles.Matches.CreateSingle(found!.Arena, found.Player, found.Bot));

        void Find(OfflineMatch match) => found = match;
    }

    /// <summary>Starts a battle against a player. The returned action makes the opponent give up.</summary>
    private Action FindPlayer()
    {
        var (battle, opponent) = StartBattle(_ => Clients.BattleResultProcessor.BeginBattle());
        return () =>
        {
            battle.GiveUp();
            Assert.True(Wait(battle, static player => player.Reward != null));
            Clients.BattleResultProcessor.EndBattle(battle.Players[0].Gameplay.Id, GameplayResult.Victory, battle.Players[0].Reward, isReportedByServer: true);
            battle.Dispose();
            opponent.Destroy();
        };
    }

    private (OnlineBattle Battle, MetagameClient Opponent) StartBattle(Action<IGameplay> beginBattle)
    {
        // Loads the data first because a battle does not wait long for its players.
        var game = Game.Value;
        var opponent = _servers.Connect(new ZeroRandom());
        opponent.Connect();
        AdvanceUntil(() => opponent.IsConnected);
        opponent.Request(Routes.CreatePlayer, new CreatePlayerRequest { Locale = "DE" }, 10, static _ => { }, Fail);
        var found = new Dictionary<MetagameClient, MatchFoundPush>();
        Clients.MatchmakingClient.RequestMatch();
        opponent.Request(Routes.FindMatch, new Any(), 10, static _ => { }, Fail);
        foreach (var client in (MetagameClient[])[_session.Client, opponent])
            client.Subscribe(Pushes.MatchFound, push => found[client] = push);
        AdvanceUntil(() => found.Count == 2);
        var battle = new OnlineBattle(game, [found[_session.Client], found[opponent]]);
        beginBattle(battle.Players[0].Gameplay);
        Assert.True(Wait(battle, static player => player.Gameplay.Status == GameplayStatus.Running));
        return (battle, opponent);
    }

    private static void Fail(string code, string message) => Assert.Fail($"{code} {message}");

    // The battle runs in real time, while the time of this game stands still.
    private static bool Wait(OnlineBattle battle, Func<RemotePlayer, bool> condition) => Task.Run(() => battle.WaitUntil(condition)).GetAwaiter().GetResult();

    private Action PrepareChest()
    {
        var slot = _session.Caches.ChestCache.MatchChests[0];
        Clients.ChestClient.UnlockChest(slot.SlotId, Chests, slot.ChestId!);
        Advance(0.1);
        _servers.Advance(_window, _session.Configs.ChestConfig.GetChest(slot.ChestId!, 1)!.DelayToOpen.TotalSeconds + 1);
        return () => Clients.ChestClient.OpenChest(slot.SlotId, Chests);
    }

    private Action PrepareUpgrade()
    {
        var card = _session.Caches.CollectionCache.Collection.First(card => card.CanUpgrade && card.UpgradeData!.SoftCost <= _session.Caches.PlayerCache.Soft);
        return () => Clients.CardCollectionClient.UpgradeCard(card.CardId, 0);
    }

    private Action PreparePrize()
    {
        // Simulates a game that is closed for a season.
        _connection.Disconnect();
        Advance(0.1);
        _window.Sleep(LeagueRules.SecondsInSeason);
        AdvanceUntil(() => _session.Connection.IsLoaded);
        EnvPlayerPrefs.SetInt("HasLeaguePrizeToClaim", 20);
        EnvPlayerPrefs.SetInt("leaguePrizeSeason", (int)AppDateTime.UtcNow.ToEpoch());
        return () => Clients.ChestClient.RewardPlayerWithChest();
    }

    private void Advance(double seconds)
    {
        for (var end = _window.Now.AddSeconds(seconds); _window.Now < end;)
            _servers.Advance(_window, 0.1);
    }

    private void AdvanceUntil(Func<bool> condition)
    {
        for (var end = _window.Now.AddSeconds(60); !condition(); _servers.Advance(_window, 0.1))
            Assert.True(_window.Now < end, "The condition was not met within 60 seconds.");
    }

    private sealed class Window(IWebClient web) : TestWindow(web);

    /// <summary>Always returns 0 so that a <see cref="FaultyConnection"/> adds no delays.</summary>
    private sealed class ZeroRandom : Random
    {
        public override double NextDouble() => 0;
    }
}
