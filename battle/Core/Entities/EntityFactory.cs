using Engine;
using Engine.Content;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;

namespace Taloran.Shared.Game.Factory;

/// <summary>Makes entities from their data; the caller completes them and adds them to a state.</summary>
public sealed class EntityFactory(EntityDataset dataset, ITimeline timeline)
{
    /// <summary>An entity that a battle is simulated with, or null when the data's template makes none of this class.</summary>
    public T? CreateSimulation<T>(EntityData data) where T : Entity => Create<T>(data, data.Prefab, readOnly: false);

    /// <summary>An entity that shows a battle, or null when the data's template makes none of this class.</summary>
    public T? CreatePresentation<T>(EntityData data) where T : Entity => Create<T>(data, data.VisualPrefab, readOnly: true);

    public T CreateSimulation<T>() where T : Entity => CreateSimulation<T>(FindEntity<T>())!;

    public T? CreatePresentation<T>() where T : Entity => CreatePresentation<T>(FindEntity<T>());

    /// <summary>The first of the dataset's other entities whose simulation template carries a component.</summary>
    public EntityData FindEntity<T>() where T : Entity =>
        dataset.Generic.FirstOrDefault(static data => data.Prefab?.Has<T>() == true)
        ?? throw new KeyNotFoundException($"Unable to find entity with type {typeof(T).FullName} registered on dataset.");

    private T? Create<T>(EntityData data, Template? template, bool readOnly) where T : Entity
    {
        if (template?.Has<T>() != true || EngineHost.Current!.Instantiate(template).Get<T>() is not { } entity)
            return null;
        entity.EntityData = data;
        entity.Initialize(timeline, readOnly);
        return entity;
    }
}
