using Engine;
using Engine.Content;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;

namespace Taloran.Shared.Game.Factory;

/// <summary>Creates entities from their data. The caller finishes their setup and adds them to a <see cref="State"/>.</summary>
public sealed class EntityFactory(EntityDataset dataset, ITimeline timeline)
{
    /// <summary>Creates an entity for the simulation. Returns null if the data has no template that creates this type.</summary>
    public T? CreateSimulation<T>(EntityData data) where T : Entity => Create<T>(data, data.Prefab, readOnly: false);

    /// <summary>Creates an entity for a presentation. Returns null if the data has no template that creates this type.</summary>
    public T? CreatePresentation<T>(EntityData data) where T : Entity => Create<T>(data, data.VisualPrefab, readOnly: true);

    public T CreateSimulation<T>() where T : Entity => CreateSimulation<T>(FindEntity<T>())!;

    public T? CreatePresentation<T>() where T : Entity => CreatePresentation<T>(FindEntity<T>());

    /// <summary>Returns the first data in <see cref="EntityDataset.Generic"/> whose template for the simulation creates this type.</summary>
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
