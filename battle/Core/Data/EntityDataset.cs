namespace Taloran.Shared.Game.Data;

/// <summary>The data of all entities that can be part of a battle.</summary>
public sealed class EntityDataset(IEnumerable<EntityData> entities) : Dataset<string, EntityData>(entities, static entity => entity.Key)
{
    public IEnumerable<TroopData> Troops => this.OfType<TroopData>();

    /// <summary>Entities without a data class of their own: marching groups, regular incomes and areas that a team can see.</summary>
    public IEnumerable<EntityData> Generic => this.Where(static entity => entity.GetType() == typeof(EntityData));
}
