namespace Taloran.Shared.Game.Data;

/// <summary>Everything that can take part in a battle.</summary>
public sealed class EntityDataset(IEnumerable<EntityData> entities) : Dataset<string, EntityData>(entities, static entity => entity.Key)
{
    public IEnumerable<TroopData> Troops => this.OfType<TroopData>();

    /// <summary>What has no data of its own kind: marching groups, incomes and sources of sight.</summary>
    public IEnumerable<EntityData> Generic => this.Where(static entity => entity.GetType() == typeof(EntityData));
}
