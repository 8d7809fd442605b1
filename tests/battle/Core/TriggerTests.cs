/*
 * Checks that a trigger fired on a writable entity is raised again on a read-only copy whose clock
 * runs three ticks behind. Replicate carries the event from one property set to the other, and the
 * copy raises it when its own clock reaches the tick of the event. Both clocks live on one host,
 * so advancing either of them moves both.
 */
using Engine;
using Taloran.Shared.Game.Core;

namespace Taloran.Battle.Tests.Core;

public sealed class TriggerTests : IDisposable
{
    private const int Delay = 3;

    private readonly EngineHost _host = new(new HostSettings { StepLength = Clock.TickSize });
    private readonly TestClock _simulation;
    private readonly TestClock _presentation;
    private readonly TestEntity _simulated = new();
    private readonly TestEntity _presented = new();

    public TriggerTests()
    {
        _simulation = _host.Create("Simulation").Add<TestClock>();
        _presentation = _host.Create("Presentation").Add<TestClock>();
        _simulation.Run(10);
        // The copy starts at tick 7 while the simulation is at 10, which leaves an event of tick
        // 10 pending for three ticks.
        _presentation.Run(10 - Delay);
        _simulated.Initialize(_simulation, readOnly: false);
        _presented.Initialize(_presentation, readOnly: true);
    }

    public void Dispose() => _host.Dispose();

    [Fact]
    public void Replicated_entity_event_is_raised_exactly_once_in_its_original_tick()
    {
        var simulated = new List<(int, uint)>();
        var presented = new List<(int, uint)>();
        _simulated.OnAttack.Action += target => simulated.Add((_simulation.Tick, target));
        _presented.OnAttack.Action += target => presented.Add((_presentation.Tick, target));

        // The first event happens in the tick in which the entity is created. The other two happen in consecutive ticks.
        _simulated.Properties.Replicate(_presented.Properties, Team.Home, all: true);
        _simulated.OnAttack.Trigger(7);
        for (var tick = 10; tick < 30; tick++)
        {
            // Equal targets in consecutive ticks must stay two events and not merge into one.
            if (tick is 15 or 16)
                _simulated.OnAttack.Trigger(8);
            // Replicating before the clock advances passes on each event in the tick in which it
            // was triggered.
            _simulated.Properties.Replicate(_presented.Properties, Team.Home);
            // Twenty rounds take the presentation from tick 7 to 27, far enough to raise the event
            // of tick 16.
            _simulation.AdvanceTicks(1);
        }

        Assert.Equal([(10, 7u), (15, 8u), (16, 8u)], simulated);
        Assert.Equal(simulated, presented);
    }

    [Fact]
    public void Entity_event_counts_as_triggered_until_the_next_tick()
    {
        Assert.False(_simulated.OnAttack.Triggered);
        _simulated.OnAttack.Trigger(1);
        Assert.True(_simulated.OnAttack.Triggered);
        _simulation.AdvanceTicks(1);
        Assert.False(_simulated.OnAttack.Triggered);
    }

    [Fact]
    public void Closing_a_property_set_discards_events_that_are_still_pending()
    {
        var presented = 0;
        _presented.OnAttack.Action += _ => presented++;
        _simulated.OnAttack.Trigger(1);
        _simulated.Properties.Replicate(_presented.Properties, Team.Home, all: true);

        _presented.Properties.Close();
        // Ten ticks take the presentation to 17, past tick 10, where the event would have been
        // raised.
        _simulation.AdvanceTicks(10);

        Assert.Equal(0, presented);
    }

    private sealed class TestEntity
    {
        [SyncProperty] private readonly TriggerProperty<uint> _onAttack = new();

        public TriggerProperty<uint> OnAttack => _onAttack;

        public PropertySet Properties { get; private set; } = null!;

        /// <summary>
        /// The set receives the entity and not the trigger, so it has to find the trigger through
        /// the entity.
        /// </summary>
        public void Initialize(ITimeline timeline, bool readOnly) => Properties = new PropertySet(this, timeline, readOnly);
    }
}
