/*
 * Checks how State registers entities, finds them by id or type, and lets go of them on removal or
 * destruction. Create builds an entity on the shared host and binds it to the shared clock, but
 * each test adds it to the state itself. Pending destruction proceeds only while AdvanceTicks
 * moves the host, so tests advance the clock before they look at the outcome.
 */
using System.Runtime.CompilerServices;
using Engine;
using Taloran.Shared.Game.Core;

namespace Taloran.Battle.Tests.Core;

public sealed class StateTests : IDisposable
{
    /// <summary>
    /// The step equals one tick because TestClock.AdvanceTicks advances the host by one tick length
    /// at a time.
    /// </summary>
    private readonly EngineHost _host = new(new HostSettings { StepLength = Clock.TickSize });
    private readonly TestClock _clock;
    private readonly State _state = new();

    public StateTests()
    {
        _clock = _host.Create("Clock").Add<TestClock>();
        _clock.Run(0);
    }

    private interface ICanFly : IEntity;

    public void Dispose() => _host.Dispose();

    [Fact]
    public void Entities_are_found_by_id_class_or_interface_until_they_are_removed()
    {
        var (bird, horse) = (Create<Bird>(1), Create<Horse>(2));
        Assert.Empty(_state.Get<ICanFly>());
        Assert.True(_state.Add(bird) && _state.Add(horse));
        Assert.False(_state.Add(bird));

        Assert.Equal([bird], _state.Get<ICanFly>());
        Assert.Equal([bird, horse], _state.Get<Animal>());
        Assert.Same(horse, _state.Get<Horse>(2));
        Assert.Null(_state.Get<ICanFly>(2));
        // The result follows the order of the requested ids, and the unknown id 9 is left out
        // instead of giving null.
        Assert.Equal([horse, bird], _state.Get<Animal>([2, 9, 1]));

        Assert.True(_state.Remove(bird));
        Assert.False(_state.Remove(bird));
        Assert.Null(_state.Get(1));
        Assert.Empty(_state.Get<ICanFly>());
    }

    [Fact]
    public void BeforeAddedEntity_is_raised_before_the_entity_is_reset_and_added()
    {
        var log = new List<string>();
        _state.BeforeAddedEntity += entity => log.Add($"bind, {_state.Get<Animal>().Count} known");
        _state.OnAddedEntity += entity => log.Add($"added, {_state.Get<Animal>().Count} known");
        // Reset is assigned before Add, so the log can show that ResetState runs between the two
        // events.
        _state.Add(Create<Horse>(1, horse => horse.Reset = () => log.Add("reset")));

        Assert.Equal(["bind, 0 known", "reset", "added, 1 known"], log);
    }

    [Fact]
    public void Enumerating_entities_skips_those_added_or_removed_in_the_meantime()
    {
        var animals = Enumerable.Range(1, 6).Select(id => Create<Horse>((uint)id)).ToList();
        animals.ForEach(animal => _state.Add(animal));

        var visited = new List<uint>();
        foreach (var animal in _state.Get<Animal>())
        {
            visited.Add(animal.Id);
            _state.Remove(animal);
            // While entity 2 is visited, entity 4 is removed before its turn and entity 7 is
            // added, so the loop skips both and only 7 remains afterwards.
            if (animal.Id == 2)
            {
                _state.Remove(animals[3]);
                _state.Add(Create<Horse>(7));
            }
        }

        Assert.Equal([1u, 2, 3, 5, 6], visited);
        Assert.Equal([7u], _state.Get<Animal>().Select(animal => animal.Id));
    }

    [Fact]
    public void Entity_destroyed_with_a_delay_is_removed_from_the_battle_immediately()
    {
        var log = new List<string>();
        var horse = Create<Horse>(1);
        _state.Add(horse);
        horse.OnWillDestroy.Action += () => log.Add("will destroy");
        horse.OnRemovedFromState += _ => log.Add("removed");
        ((IEntity)horse).OnDestroyed += _ => log.Add("destroyed");

        horse.Destroy(0.5f);
        // The second call must not shorten the first delay, so the horse still exists after three
        // ticks and is gone after six.
        horse.Destroy(0);
        Assert.Empty(_state);
        _clock.AdvanceTicks(3);
        Assert.False(horse.Destroyed);
        _clock.AdvanceTicks(3);

        Assert.Equal(["removed", "will destroy", "destroyed"], log);
    }

    [Fact]
    public void Entity_destroyed_without_a_delay_is_removed_from_the_battle_a_tick_later()
    {
        var horse = Create<Horse>(1);
        _state.Add(horse);
        horse.OnWillDestroy.Action += () => Assert.Fail("The event must not fire without a delay.");

        horse.Destroy(0);
        // Without a delay the state still holds the horse until the clock's next tick.
        Assert.NotEmpty(_state);
        _clock.AdvanceTicks(1);

        Assert.Empty(_state);
    }

    [Fact]
    public void Destroyed_entities_can_be_garbage_collected()
    {
        var references = AddAndDestroyEntities();
        _clock.AdvanceTicks(2);
        GC.Collect();

        Assert.DoesNotContain(references, static reference => reference.IsAlive);
    }

    /// <summary>
    /// Inlining could leave a horse in a local of the calling test and keep it alive through
    /// GC.Collect. Only weak references are returned for the same reason.
    /// </summary>
    [MethodImpl(MethodImplOptions.NoInlining)]
    private List<WeakReference> AddAndDestroyEntities()
    {
        var references = new List<WeakReference>();
        for (var id = 1u; id <= 100; id++)
        {
            var horse = Create<Horse>(id);
            _state.Add(horse);
            // Odd ids get a delay of 0.05 and even ids a delay of 0, so both ways of destruction
            // are covered.
            horse.Destroy(id % 2 * 0.05f);
            references.Add(new WeakReference(horse));
        }
        return references;
    }

    /// <summary>
    /// The prepare action runs last, when clock and id are already set, and before the caller can
    /// add the entity to the state.
    /// </summary>
    private T Create<T>(uint id, Action<T>? prepare = null) where T : Entity, new()
    {
        var entity = _host.Create(typeof(T).Name).Add<T>();
        entity.Initialize(_clock, readOnly: false);
        entity.Id = id;
        prepare?.Invoke(entity);
        return entity;
    }

    private abstract class Animal : Entity
    {
        /// <summary>
        /// Lets a test observe ResetState; while it is null, a reset does nothing.
        /// </summary>
        public Action? Reset { get; set; }

        public override void ResetState() => Reset?.Invoke();
    }

    private sealed class Bird : Animal, ICanFly;

    private sealed class Horse : Animal;
}
