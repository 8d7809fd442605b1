using System.Numerics;
using Engine.Scenes;
using Taloran.Shared.Game.Data;

namespace Taloran.Shared.Game.Core;

/// <summary>The base class of all objects in a battle. Entities in a presentation are read-only.</summary>
public abstract class Entity : Component, IEntity
{
    [SyncProperty] private readonly Property<uint> _id = new();
    [SyncProperty] private readonly TriggerProperty _onWillDestroy = new();

    // A list instead of a delegate, which would be copied each time a handler is added or removed.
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

    /// <summary>The entity's replicated properties.</summary>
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

    /// <summary>Whether the entity has been destroyed or is about to be. Such entities are no longer simulated.</summary>
    internal bool Ended { get; private set; }

    /// <summary>Binds the entity to a timeline. Call this once, before the entity is added to a registry.</summary>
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

    /// <summary>Called when the properties are ready to use.</summary>
    protected virtual void OnInitialized()
    {
    }

    protected virtual void ScheduleDestroy(float delay) => Object.Destroy(delay);

    /// <summary>Moves the scene object whenever the simulation changes the entity's position.</summary>
    protected void BindObjectPosition(Property<Vector3> position) => position.OnChange += () => Object.Position = position.Value;

    /// <summary>
    /// Marks the entity as visited by a search. Returns false if the search has already visited it, or if it has been destroyed.
    /// </summary>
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
        // Iterates over a copy because handlers may remove themselves.
        foreach (var handler in _removalHandlers.ToArray())
            handler(Object);
    }
}
