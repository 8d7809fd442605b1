using System.Numerics;
using Engine.Scenes;
using Taloran.Shared.Game.Data;

namespace Taloran.Shared.Game.Core;

/// <summary>The base of all battle objects, which exist in two forms: written by the simulation, or read-only in a presentation.</summary>
public abstract class Entity : Component, IEntity
{
    [SyncProperty] private readonly Property<uint> _id = new();
    [SyncProperty] private readonly TriggerProperty _onWillDestroy = new();

    // A list and no event: adding to a combined delegate copies it, and those who see the entity come and go all the time.
    private readonly List<Action<SceneObject>> _removalHandlers = [];
    private Action<SceneObject>? _onDestroyed;
    private int _lastSearch;

    public event Action<SceneObject>? OnRemovedFromState
    {
        add => _removalHandlers.Add(value!);
        remove => _removalHandlers.Remove(value!);
    }

    event Action<SceneObject>? IEntity.OnDestroyed
    {
        add => _onDestroyed += value;
        remove => _onDestroyed -= value;
    }

    public uint Id { get => _id.Value; set => _id.Value = value; }

    public ITimeline Timeline { get; private set; } = null!;

    /// <summary>The replicated properties of the entity.</summary>
    public PropertySet Properties { get; private set; } = null!;

    public EntityData EntityData { get; set; } = null!;

    public string Key => EntityData.Key;

    public string Name => Object.Name;

    public int BaseTick { get; private set; }

    public ITrigger OnWillDestroy => _onWillDestroy;

    public State State { get; set; } = null!;

    public bool Starting => Timeline.Tick == BaseTick;

    public bool Started => Timeline.Tick >= BaseTick;

    public bool Joined => Timeline.Tick >= _id.Curve.OldestTick;

    /// <summary>Whether the entity gets no more turns.</summary>
    internal bool Ended { get; private set; }

    /// <summary>Puts the entity on a timeline; called once, before it enters a registry.</summary>
    public void Initialize(ITimeline timeline, bool readOnly)
    {
        Timeline = timeline;
        BaseTick = timeline.Tick;
        Properties = new PropertySet(this, timeline, readOnly);
        _onWillDestroy.Action += RemoveFromState;
        OnInitialized();
    }

    public T? GetComponent<T>() where T : class => Object.Get<T>();

    public IEnumerable<T> GetComponents<T>() where T : class => Object.Components.OfType<T>();

    public void Destroy(float delay)
    {
        if (Ended)
            return;
        Ended = true;
        Object.ActiveSelf = false;
        if (delay > 0)
            _onWillDestroy.Trigger();
        ScheduleDestroy(delay);
    }

    public virtual void ResetState()
    {
    }

    /// <summary>Runs when the properties are ready to use.</summary>
    protected virtual void OnInitialized()
    {
    }

    protected virtual void ScheduleDestroy(float delay) => Object.Destroy(delay);

    /// <summary>Lets the scene object go wherever the simulation puts the entity.</summary>
    protected void BindObjectPosition(Property<Vector3> position) => position.OnChange += () => Object.Position = position.Value;

    /// <summary>Visited mark of a search: true on the first call in a round, as long as the entity is part of the battle.</summary>
    internal bool TryVisit(int search)
    {
        if (Ended || _lastSearch == search)
            return false;
        _lastSearch = search;
        return true;
    }

    protected override void OnDestroyed()
    {
        Ended = true;
        RemoveFromState();
        Properties?.Close();
        _onDestroyed?.Invoke(Object);
    }

    private void RemoveFromState()
    {
        if (State?.Remove(this) != true)
            return;
        // Iterates over a copy, since handlers may unsubscribe.
        foreach (var handler in _removalHandlers.ToArray())
            handler(Object);
    }
}
