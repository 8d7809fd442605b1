using Engine;
using Taloran.Shared.Game.Core;

namespace Taloran.Battle.Tests.Core;

public sealed class TriggerTests : IDisposable
{
    private const int Delay = 3;

    private readonly EngineHost _host = new(new HostSettings { StepLength = Clock.TickSize });
    private readonly TestClock _simulation;
    private readonly TestClock _presentation;
    private readonly Probe _written = new();
    private readonly Probe _shown = new();

    public TriggerTests()
    {
        _simulation = _host.Create("Simulation").Add<TestClock>();
        _presentation = _host.Create("Presentation").Add<TestClock>();
        _simulation.Run(10);
        _presentation.Run(10 - Delay);
        _written.Initialize(_simulation, readOnly: false);
        _shown.Initialize(_presentation, readOnly: true);
    }

    public void Dispose() => _host.Dispose();

    [Fact]
    public void Every_event_is_shown_once_and_in_its_own_tick()
    {
        var happened = new List<(int, uint)>();
        var shown = new List<(int, uint)>();
        _written.OnAttack.Action += target => happened.Add((_simulation.Tick, target));
        _shown.OnAttack.Action += target => shown.Add((_presentation.Tick, target));

        // The first event falls into the tick in which the entity is made, the next two follow each other.
        _written.Properties.Replicate(_shown.Properties, Team.Home, all: true);
        _written.OnAttack.Trigger(7);
        for (var tick = 10; tick < 30; tick++)
        {
            if (tick is 15 or 16)
                _written.OnAttack.Trigger(8);
            _written.Properties.Replicate(_shown.Properties, Team.Home);
            _simulation.Pass(1);
        }

        Assert.Equal([(10, 7u), (15, 8u), (16, 8u)], happened);
        Assert.Equal(happened, shown);
    }

    [Fact]
    public void An_event_lasts_until_the_next_tick()
    {
        Assert.False(_written.OnAttack.Triggered);
        _written.OnAttack.Trigger(1);
        Assert.True(_written.OnAttack.Triggered);
        _simulation.Pass(1);
        Assert.False(_written.OnAttack.Triggered);
    }

    [Fact]
    public void An_entity_that_is_gone_has_no_more_events()
    {
        var shown = 0;
        _shown.OnAttack.Action += _ => shown++;
        _written.OnAttack.Trigger(1);
        _written.Properties.Replicate(_shown.Properties, Team.Home, all: true);

        _shown.Properties.Close();
        _simulation.Pass(10);

        Assert.Equal(0, shown);
    }

    private sealed class Probe
    {
        [SyncProperty] private readonly TriggerProperty<uint> _onAttack = new();

        public TriggerProperty<uint> OnAttack => _onAttack;

        public PropertySet Properties { get; private set; } = null!;

        public void Initialize(ITimeline timeline, bool readOnly) => Properties = new PropertySet(this, timeline, readOnly);
    }
}
