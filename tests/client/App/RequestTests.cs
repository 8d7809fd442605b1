using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;
using Quenda;
using Taloran.Client.App;
using Taloran.Client.Metagame.Client;
using Taloran.Client.Views.Core;
using Taloran.Shared.Protos;

namespace Taloran.Client.Tests;

/// <summary>Tests how requests reach the servers, and what happens if they do not.</summary>
public sealed class RequestTests : IDisposable
{
    private const string OpenChest = "metagame.chestHandler.openChest";
    private const string Purchase = "metagame.storeHandler.purchase";
    private const string Offers = "metagame.offerHandler.getBundles";

    private readonly Window _window = new();
    private readonly TestAccount _account;
    private readonly List<string> _events = [];

    public RequestTests()
    {
        _window.Host.StartUp.Run(() => ClientSetup.Prepare(_window.Host, TestGame.Library));
        _account = TestAccount.CreateRich();
        _account.Client.Disconnected += () => _events.Add("disconnected");
        _window.Run(0.1);
    }

    private ScriptedServers Servers => _account.Servers;

    public void Dispose() => _window.Dispose();

    [Fact]
    public void Next_request_is_sent_only_after_the_previous_response_is_handled()
    {
        Servers.Responses[OpenChest] = request => new OpenChestResponse { Soft = ((OpenChestRequest)request).Id };
        foreach (var slot in (int[])[1, 2, 3])
            _account.Clients.ChestClient.OpenChest(slot, "match", reward => _events.Add($"{reward.Soft} of {Servers.Requests.Count}"));

        _window.Run(0.5);

        Assert.Equal(["1 of 1", "2 of 2", "3 of 3"], _events);
    }

    [Theory]
    [InlineData("BUSY-1", 4, "disconnected failed")]
    [InlineData("KAR-404", 1, "disconnected failed")]
    public void Client_retries_a_request_only_if_servers_are_busy_and_then_disconnects(string code, int tries, string expected)
    {
        Servers.Responses[OpenChest] = _ => new QuendaError(code, "no");
        _account.Clients.ChestClient.OpenChest(1, "match", failure: _ => _events.Add("failed"));
        _account.Clients.ChestClient.OpenChest(2, "match", failure: _ => _events.Add("dropped request failed"));

        _window.Run(20);

        Assert.Equal(tries, Servers.Requests.Count);
        Assert.Equal(expected.Split(' '), _events.Order());
        var waits = Servers.Requests.Zip(Servers.Requests.Skip(1), static (one, next) => next.Time - one.Time);
        Assert.All(waits.Zip((double[])[1, 2, 4]), static wait => Assert.InRange(wait.First, wait.Second - 0.1, (2 * wait.Second) - 0.9));
    }

    [Fact]
    public void Connection_stays_open_after_an_optional_request_fails()
    {
        Servers.Responses[Offers] = _ => new QuendaError("KAR-500", "no");
        _account.Clients.StoreClient.GetOffers(failure: _events.Add);

        _window.Run(1);

        Assert.Equal(["KAR-500"], _events);
        Assert.NotNull(_account.Caches.StoreCache.DailyOfferBundle);
        Assert.True(_account.Client.IsConnected);
    }

    [Theory]
    [InlineData(true, "localhost:7788")]
    [InlineData(false, "10.0.0.1:7788")]
    public void Battle_server_next_to_the_account_server_is_reached_at_the_same_address(bool nearby, string address)
    {
        _account.Clients.MatchmakingClient.OnMatchFound += found => _events.Add($"{found.Url.Host}:{found.Url.Port}");
        _account.Clients.MatchmakingClient.RequestMatch();

        var profile = new Profile { Deck = { new Profile.Types.Card { Id = "swordsman", Level = 1 } } };
        Servers.Push(
            Pushes.MatchFound.Name,
            new MatchFoundPush { Host = "10.0.0.1:7788", Nearby = nearby, Map = "twin_fords", Profile = profile, Opponent = profile });

        Assert.Equal([address], _events);
    }

    [Fact]
    public void Pending_battle_result_is_reported_only_to_the_original_server()
    {
        OfflineMatch found = null!;
        var matchmaking = _account.Clients.MatchmakingClient;
        matchmaking.OnOfflineMatch += offlineMatch => found = offlineMatch;
        matchmaking.RequestMatch();
        Servers.Push(Pushes.OfflineMatch.Name, TestAccount.OfflineMatch);
        Servers.DropConnection();
        _window.Run(0.1);
        var match = BattleFactories.Create(TestGame.Library).Matches.CreateSingle(found.Arena, found.Player, found.Bot);
        matchmaking.EndOfflineMatch("battle", match, Shared.Game.Model.GameplayResult.Victory);

        foreach (var (server, isExpected) in new[] { (new ServerAddress("castle", 1, 2, "castle"), false), (null, true) })
        {
            Metagame.Model.Player.SwitchAccount(server);
            Assert.Equal(isExpected, TestAccount.CreateRich().Clients.MatchmakingClient.ReportPendingResult(static () => { }));
        }
    }

    [Theory]
    [InlineData("TVR-426", "update")]
    [InlineData("TVR-503", "maintenance")]
    public void Client_reports_an_update_or_maintenance_and_can_reconnect_afterwards(string code, string expectedEvent)
    {
        _account.Client.UpdateRequired += () => _events.Add("update");
        _account.Client.Maintenance += () => _events.Add("maintenance");
        Servers.Responses[OpenChest] = _ => new QuendaError(code, "no");
        _account.Clients.ChestClient.OpenChest(1, "match", failure: _ => _events.Add("failed"));
        _window.Run(1);
        Assert.Equal([expectedEvent], _events);

        Servers.Responses[OpenChest] = _ => new OpenChestResponse { Soft = 5 };
        _account.Client.Reconnect();
        _window.Run(1);
        _account.Clients.ChestClient.OpenChest(1, "match", _ => _events.Add("opened"));
        _window.Run(1);

        Assert.Equal([expectedEvent, "opened"], _events);
    }

    [Fact]
    public void Client_can_reconnect_even_if_it_tried_before_the_Disconnected_event()
    {
        _account.Client.Reconnected += () => _events.Add("reconnected");
        Servers.DropConnection();
        _account.Client.Reconnect();
        _window.Run(0.1);

        _account.Client.Reconnect();
        _window.Run(0.1);

        Assert.Equal(["disconnected", "reconnected"], _events);
    }

    [Fact]
    public void Late_event_from_a_closed_connection_does_not_end_the_new_one()
    {
        _account.Client.Reconnected += () => _events.Add("reconnected");
        _account.Client.Disconnect();
        _account.Client.Reconnect();
        _window.Run(0.1);

        Assert.Equal(["reconnected"], _events);
    }

    [Fact]
    public void Requests_wait_until_the_player_is_signed_in_after_a_reconnect()
    {
        var session = new MetagameSession(_account.Client, BattleFactories.Create(TestGame.Library).Profiles, static _ => { });
        session.Clients.StoreClient.Reward("gold");
        _account.Client.Disconnect();
        _window.Run(0.1);
        Servers.Requests.Clear();
        Servers.Responses["metagame.playerHandler.authenticate"] = static _ => TestAccount.RichState;
        Servers.ResponseDelay = 6;

        _account.Client.Reconnect();
        _window.Run(0.1);
        session.Clients.RankingClient.GetTopScores("global");
        _window.Run(5);

        Assert.Equal(
            ["metagame.playerHandler.authenticate", "metagame.metagameHandler.metagameHashes"],
            Servers.Requests.Select(static request => request.Route).Order(StringComparer.Ordinal).Reverse());
        _window.Run(2);
        Assert.Equal("metagame.rankingHandler.getTopScores", Servers.Requests[^1].Route);
    }

    [Fact]
    public void Client_stops_reconnecting_after_several_failures_until_asked_again()
    {
        _account.Client.Failed += () => _account.Client.TryReconnect(3, () => _events.Add("given up"));
        Servers.Reachable = false;
        Servers.DropConnection();
        _window.Run(0.1);
        _account.Client.TryReconnect(3);

        _window.Run(25);
        Assert.Equal(["disconnected", "given up"], _events);
        Assert.Equal(5, Servers.Connections);

        Servers.Reachable = true;
        _account.Client.Reconnect();
        _account.Client.Reconnect();
        _window.Run(0.1);
        Assert.True(_account.Client.IsConnected);
        Assert.Equal(6, Servers.Connections);
    }

    [Fact]
    public void Each_action_of_the_player_sends_the_expected_request()
    {
        var clients = _account.Clients;
        var offer = _account.Caches.StoreCache.CardOfferBundle!.Offers[0];
        (Action Send, string Route, IMessage Message)[] table =
        [
            (() => clients.ChestClient.UnlockChest(3, "match", "great"), "metagame.chestHandler.unlockChest", new UnlockChestRequest { Category = "match", Id = 3 }),
            (() => clients.ChestClient.RewardPlayerWithChest(), OpenChest, new OpenChestRequest { Category = "store", Id = 1037 }),
            (() => clients.ChestClient.OpenPiggyBank(), "metagame.piggyBankHandler.openPiggyBank", new Any()),
            (() => clients.CardCollectionClient.UpdateDeck(2, "sapper"), "metagame.cardHandler.updateDeck", new UpdateDeckRequest { SlotId = 2, CardId = "sapper" }),
            (() => clients.CardCollectionClient.MarkNotNew("sapper"), "metagame.cardHandler.markNotNew", new UpgradeCardRequest { CardId = "sapper" }),
            (() => clients.StoreClient.Purchase(_account.Configs.StoreConfig.GetOrder("coins_pouch")!), Purchase, new PurchaseRequest { ProductId = "coins_pouch" }),
            (() => clients.StoreClient.PurchaseOffer(offer), "metagame.offerHandler.purchaseOffer", new PurchaseRequest { ProductId = "archer" }),
            (() => clients.StoreClient.Reward("gold"), "metagame.storeHandler.rewardWinningLadder", new PurchaseRequest { ProductId = "gold" }),
            (() => clients.PlayerClient.ChangePlayerName("Rue"), "metagame.playerHandler.updateName", new UpdateNameRequest { Name = "Rue" }),
            (() => clients.RankingClient.GetTopScores(""), "metagame.rankingHandler.getTopScores", new GetRankingRequest { Leaderboard = "XX", PageSize = 100 }),
            (() => clients.RankingClient.GetTopScores("global"), "metagame.rankingHandler.getTopScores", new GetRankingRequest { Leaderboard = "global", PageSize = 100 }),
        ];
        foreach (var (request, route, message) in table)
        {
            _account.Queue.Abort();
            request();
            Assert.Equal((route, message), (Servers.Requests[^1].Route, Servers.Requests[^1].Message));
        }
    }

    private sealed class Window : TestWindow;
}
