using System.Collections;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Core;

/// <summary>All entities in a world. They can be found by id, class or interface.</summary>
public class State : IEnumerable<IEntity>
{
    private readonly LiveSet<IEntity> _entities = new();
    private readonly Dictionary<uint, IEntity> _byId = [];
    private int _lastSearch;
    private readonly Dictionary<Type, IBucket> _buckets = [];

    /// <summary>Raised before a new entity is reset and registered. Handlers can finish its setup.</summary>
    public event Action<IEntity>? BeforeAddedEntity;

    public event Action<IEntity>? OnAddedEntity;

    public event Action<IEntity>? BeforeRemovedEntity;

    public event Action<IEntity>? OnRemovedEntity;

    private interface IBucket
    {
        void Add(IEntity entity);

        void Remove(IEntity entity);
    }

    /// <summary>Registers an entity. Returns false if it is already registered.</summary>
    public virtual bool Add(IEntity entity)
    {
        if (_entities.Contains(entity))
            return false;
        BeforeAddedEntity?.Invoke(entity);
        entity.ResetState();
        entity.State = this;
        _entities.Add(entity);
        foreach (var bucket in _buckets.Values)
            bucket.Add(entity);
        _byId[entity.Id] = entity;
        OnAddedEntity?.Invoke(entity);
        return true;
    }

    /// <summary>Removes an entity. Returns false if it was not registered. The entity keeps its reference to this registry.</summary>
    public virtual bool Remove(IEntity entity)
    {
        if (!_entities.Remove(entity))
            return false;
        BeforeRemovedEntity?.Invoke(entity);
        foreach (var bucket in _buckets.Values)
            bucket.Remove(entity);
        _byId.Remove(entity.Id);
        OnRemovedEntity?.Invoke(entity);
        return true;
    }

    /// <summary>Returns the entity with the given id, or null.</summary>
    public IEntity? Get(uint id) => _byId.GetValueOrDefault(id);

    /// <summary>
    /// Returns the entity with the given id, or null if it does not exist or has another type. Safe for ids from untrusted
    /// clients.
    /// </summary>
    public T? Get<T>(uint id) where T : class => Get(id) as T;

    /// <summary>Returns the entities with the given ids, in the same order. Skips ids without an entity of this type.</summary>
    public IEnumerable<T> Get<T>(IEnumerable<uint> ids) where T : class => ids.Select(Get<T>).OfType<T>();

    /// <summary>
    /// Returns all entities of a class or interface, in the order in which they were added. The registry can change during the enumeration.
    /// </summary>
    public LiveView<T> Get<T>() where T : class
    {
        if (_buckets.TryGetValue(typeof(T), out var existing))
            return (Bucket<T>)existing;
        IBucket bucket = new Bucket<T>();
        foreach (var entity in _entities)
            bucket.Add(entity);
        _buckets.Add(typeof(T), bucket);
        return (Bucket<T>)bucket;
    }

    /// <summary>Returns the first entity of this type, or null.</summary>
    public T? GetOne<T>() where T : class => FindOne<T>(static _ => true);

    /// <summary>Returns the first entity of this type that meets a condition, or null.</summary>
    public T? FindOne<T>(Func<T, bool> condition) where T : class
    {
        foreach (var entity in Get<T>())
        {
            if (condition(entity))
                return entity;
        }
        return null;
    }

    public IEnumerable<T> Find<T>(Func<T, bool> condition) where T : class => Get<T>().Where(condition);

    public int Count<T>(Func<T, bool> condition) where T : class => Get<T>().Count(condition);

    /// <summary>Starts a search that visits each entity at most once. See <see cref="Entity.TryVisit"/>.</summary>
    internal int StartSearch() => ++_lastSearch;

    public IEnumerator<IEntity> GetEnumerator() => _entities.GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    private sealed class Bucket<T> : LiveView<T>, IBucket where T : class
    {
        void IBucket.Add(IEntity entity)
        {
            if (entity is T member)
                AddMember(member);
        }

        void IBucket.Remove(IEntity entity)
        {
            if (entity is T member)
                RemoveMember(member);
        }
    }
}
