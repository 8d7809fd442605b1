/*
 * Tests how player orders are validated, queued and executed in a simulated battle. Orders take
 * one of two ways: some tests put actions from the factory straight into the queue, which skips
 * the validation on the ordering side, while others go through Orders(...).Schedule, which reports
 * a refusal in its ref argument. Queued actions take effect when the battle advances. The
 * constructor subscribes to the queue, so each executed or cancelled action adds a line to
 * _results, and tests compare these lines in order. Each test case has its own battle, which
 * Dispose ends.
 */
using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Model;

namespace Taloran.Battle.Tests.Simulation;

public sealed class ActionTests : IDisposable
{
    private readonly TestBattle _battle = TestBattle.On("twin_fords");
    private readonly List<string> _results = [];

    public ActionTests()
    {
        Queue.OnExecuted += action => _results.Add($"{action.AsText()} done");
        Queue.OnCanceled += (action, reason) => _results.Add($"{action.AsText()} {reason}");
    }

    private Shared.Game.Simulation.Core.ActionQueue Queue => _battle.Room.Simulation.ActionQueue;

    private Shared.Game.Factory.ActionFactory Factory => _battle.Room.ActionFactory;

    public void Dispose() => _battle.Dispose();

    /// <summary>Orders from a client that was modified to skip its own validation.</summary>
    public static TheoryData<string, Func<ActionTests, IAction>> TamperedActions() => new()
    {
        { "BuildAction: SwordsmanBarrackData,n6 Invalid", t => t.Factory.CreateBuildAction(0, 0, Team.Home, new BuildActionData("SwordsmanBarrackData", "n6")) },
        { "BuildAction: SwordsmanBarrackData,nowhere Invalid", t => t.Factory.CreateBuildAction(0, 0, Team.Home, new BuildActionData("SwordsmanBarrackData", "nowhere")) },
        { "BuildAction: SwordsmanTroopData,n1 Invalid", t => t.Factory.CreateBuildAction(0, 0, Team.Home, new BuildActionData("SwordsmanTroopData", "n1")) },
        { "LevelUpgradeAction: 1 Invalid", t => t.Factory.CreateLevelUpgradeAction(0, 0, Team.Home, new LevelUpgradeActionData(1)) },
        { "MoveAction: 1 to  Invalid", t => t.Factory.CreateMoveAction(0, 0, Team.Home, new MoveActionData([1], [])) },
        { "MoveAction: 1 to nowhere done", t => t.Factory.CreateMoveAction(0, 0, Team.Home, new MoveActionData([1], ["nowhere"])) },
        { "RallyAction: nowhere done", t => t.Factory.CreateRallyAction(0, 0, Team.Home, new RallyActionData(["nowhere"])) },
        { "CancelRallyAction:  done", t => t.Factory.CreateCancelRallyAction(0, 0, Team.Home, new CancelRallyActionData("")) },
        { "CancelRallyAction: nowhere done", t => t.Factory.CreateCancelRallyAction(0, 0, Team.Home, new CancelRallyActionData("nowhere")) },
        { "SendMessageAction: 6 Invalid", t => t.Factory.CreateSendMessageAction(0, 0, Team.Home, new SendMessageActionData((IngameMessage)6)) },
    };

    /// <summary>
    /// Each row holds the expected log line and a function that creates the action. The table is
    /// static and has no battle, so the action can only be created here, with the factory of the
    /// running test.
    /// </summary>
    [Theory]
    [MemberData(nameof(TamperedActions))]
    public void Tampered_order_does_not_stop_the_battle_or_block_later_orders(string result, Func<ActionTests, IAction> create)
    {
        // The harmless second order shows that the queue goes on after the tampered one, whether
        // that was cancelled as Invalid or executed without a known node.
        Queue.Enqueue(create(this));
        Queue.Enqueue(Factory.CreateSendMessageAction(1, 0, Team.Home, new SendMessageActionData(IngameMessage.Hello)));

        _battle.Tick();

        Assert.Equal([result, "SendMessageAction: Hello done"], _results);
        Assert.Null(_battle.Run(1).Winner);
    }

    [Theory]
    [InlineData(false, "n3")]
    [InlineData(false, "n2", "n3")]
    [InlineData(false, "n2", "n1", "n2", "n3")]
    // A scout has gone ahead and gets the same order as the other troops.
    [InlineData(true, "n3")]
    public void Troops_stay_on_the_roads_even_if_the_client_sends_a_shortcut(bool withScout, params string[] path)
    {
        // There is no road from n2 to n3, so the way through n1 sets the expected time. Any other
        // path in the rows must take equally long, within 1, or the troops have left the road or
        // made a detour.
        var expected = Measure([], "n2", "n1", "n3");

        var scouts = withScout ? _battle.With(Team.Home, "swordsman", at: "n1").MarchingTo("n3").Run(9).Troops : [];
        var actual = Measure(scouts, path);

        Assert.InRange(actual, expected - 1, expected + 1);

        float Measure(List<TroopEntity> scouts, params string[] nodes)
        {
            // Each measurement gets a fresh army at n2 and waits only for that army, even if
            // scouts share the order. The order carries the current tick because the battle has
            // moved on since the first measurement, and orders with an old tick time out.
            var army = _battle.With(Team.Home, "swordsman", count: 5, at: "n2").Troops;
            uint[] ids = [.. army.Concat(scouts).Select(static troop => troop.Id)];
            Queue.Enqueue(Factory.CreateMoveAction(0, _battle.Room.Simulation.Clock.Tick, Team.Home, new MoveActionData(ids, nodes)));
            return _battle.RunUntil(battle => army.TrueForAll(battle.Terrain("n3").Contains), within: 30);
        }
    }

    /// <summary>
    /// The first argument lists each node with its rally target, which is empty if there is none.
    /// In the second row, the first rally sets n1&gt;n3 and n3&gt;n7. The next one sets n7&gt;n3
    /// and n3&gt;n1, which would close a loop with n1&gt;n3, so n1 loses its target. In the first
    /// row, the missing road from n2 to n3 also keeps n3&gt;n7 from being set.
    /// </summary>
    [Theory]
    [InlineData("n1>n2 n2> n3> n7>", "n1 n2 n3 n7")]
    // If a new rally and earlier ones form a loop, the troops stay at the end of the new rally.
    [InlineData("n1> n2> n3>n1 n7>n3", "n1 n3 n7", "n7 n3 n1")]
    [InlineData("n1>n3 n2> n3> n7>n3", "n1 n3 n7", "n7 n3")]
    [InlineData("n1> n2>n1 n3>n7 n7>n4 n4>n2", "n3 n7 n4", "n4 n2", "n1 n3", "n2 n1")]
    public void Rally_route_ends_at_a_missing_road_and_never_forms_a_loop(string expected, params string[] rallies)
    {
        foreach (var rally in rallies)
            Queue.Enqueue(Factory.CreateRallyAction(0, 0, Team.Home, new RallyActionData(rally.Split(' '))));
        _battle.Tick();

        // The expected text also chooses which nodes are looked up, so a node that it leaves out
        // is not checked.
        var links = expected.Split(' ').Select(link => link.Split('>')[0]).Select(node => $"{node}>{_battle.Terrain(node).RallyTo(Team.Home)}");
        Assert.Equal(expected, string.Join(' ', links));
    }

    [Fact]
    public void Cards_that_are_not_in_the_deck_cannot_be_built_or_spawned()
    {
        using var battle = TestBattle.On("twin_fords", "archer");
        var (build, spawn) = (default(BuildValidation), default(SpawnValidation));

        battle.Orders(Team.Home).Schedule(new BuildActionData("SwordsmanBarrackData", "n1"), ref build);
        battle.Orders(Team.Home).Schedule(new SpawnActionData("SwordsmanTroopData", "n1", 1), ref spawn);

        Assert.Equal((BuildValidation.Reason.BadFormat, SpawnValidation.Reason.BadFormat), (build.Result, spawn.Result));
        // The card that is in the deck can still be built, so the refusals above are not caused by
        // the battle's setup.
        battle.With(Team.Home, "archer").Build(Team.Home, "archer", "n1");
    }

    /// <summary>
    /// Scheduling does not reserve gold: both orders pass validation against the same 100. The
    /// price of 55 is taken on execution, which leaves 45, too little for the second order, so that
    /// one is cancelled.
    /// </summary>
    [Fact]
    public void Gold_cannot_be_spent_twice_in_the_same_tick()
    {
        var orders = _battle.Orders(Team.Home);
        var player = _battle.Player(Team.Home);
        player.Gold = 100;
        var results = "";
        foreach (var node in new[] { "n1", "n2" })
        {
            var validation = default(BuildValidation);
            var schedule = orders.Schedule(new BuildActionData("SwordsmanBarrackData", node), ref validation)!;
            schedule.OnConfirmed += () => results += $"{schedule.Id} confirmed, {player.Gold} left; ";
            schedule.OnCanceled += () => results += $"{schedule.Id} cancelled, {player.Gold} left; ";
        }

        _battle.Tick();

        Assert.Equal("0 confirmed, 45 left; 1 cancelled, 45 left; ", results);
        Assert.False(orders.HasSchedule);
        // With 45 gold left, the same order is now refused at once and no schedule is created.
        var rejected = default(BuildValidation);
        Assert.Null(orders.Schedule(new BuildActionData("SwordsmanBarrackData", "n1"), ref rejected));
        Assert.Equal((BuildValidation.Reason.NotEnoughResources, 55), (rejected.Result, rejected.MissingResource!.Value.Required.Amount));
    }

    [Fact]
    public void Exception_in_an_OnExecuted_handler_does_not_stop_other_orders()
    {
        // This handler runs after the one from the constructor, so both results are recorded
        // before it throws. The two errors show that it was called for each order.
        Queue.OnExecuted += _ => throw new InvalidOperationException("Nothing to show it on.");

        Queue.Enqueue(Factory.CreateCancelRallyAction(0, 0, Team.Home, new CancelRallyActionData("n1")));
        Queue.Enqueue(Factory.CreateCancelRallyAction(0, 0, Team.Visitor, new CancelRallyActionData("n6")));
        _battle.Host.Advance(Clock.TickSize);

        Assert.Equal(["CancelRallyAction: n1 done", "CancelRallyAction: n6 done"], _results);
        Assert.Equal(2, _battle.Errors.Count);
    }

    /// <summary>
    /// After 100 ticks, an order for tick 32 is still accepted and one for tick 31 is not.
    /// int.MinValue guards against an age calculation that overflows and makes the order look
    /// recent. The timeouts are reported before the valid order is executed, although that was
    /// queued first.
    /// </summary>
    [Fact]
    public void Orders_that_arrive_too_late_are_rejected()
    {
        _battle.Tick(100);

        Queue.Enqueue(Factory.CreateCancelRallyAction(0, 32, Team.Home, new CancelRallyActionData("n1")));
        Queue.Enqueue(Factory.CreateCancelRallyAction(0, 31, Team.Home, new CancelRallyActionData("n2")));
        Queue.Enqueue(Factory.CreateCancelRallyAction(0, int.MinValue, Team.Home, new CancelRallyActionData("n3")));
        _battle.Tick();

        Assert.Equal(["CancelRallyAction: n2 Timeout", "CancelRallyAction: n3 Timeout", "CancelRallyAction: n1 done"], _results);
    }

    /// <summary>
    /// Several limits apply at once, so the rows also fix which reason comes first. At n1 the slots
    /// are full, yet the catapult reports its tier and the second watchtower its type. The archer
    /// reports slots at n1, and the unit limit only at n2.
    /// </summary>
    [Theory]
    [InlineData("swordsman", "n7", BuildValidation.Reason.NotControlled)]
    [InlineData("catapult", "n1", BuildValidation.Reason.TierLocked)]
    [InlineData("watchtower", "n1", BuildValidation.Reason.MaxTypeReached)]
    [InlineData("archer", "n1", BuildValidation.Reason.MaxSlotsReached)]
    [InlineData("archer", "n2", BuildValidation.Reason.MaxUnitsReached)]
    [InlineData("miningcamp", "n2", null)]
    public void Validator_reports_why_a_building_cannot_be_built(string card, string node, BuildValidation.Reason? reason)
    {
        _battle.Build(Team.Home, "watchtower", "n1");
        for (var i = 0; i < 4; i++)
            _battle.Build(Team.Home, "spearman", "n1");
        // These troops use up the unit limit, which stops the archer building at n2 but not the
        // mining camp.
        _battle.With(Team.Home, "swordsman", count: 22);
        var data = ((Shared.Game.Data.BuildingCardData)TestBattle.Game.CardDataset.Find(card)!).Data;

        var validation = default(BuildValidation);
        _battle.Orders(Team.Home).Schedule(new BuildActionData(data.Key, node), ref validation);

        // A null reason means that the order was accepted.
        Assert.Equal(reason, validation.Result);
    }
}
