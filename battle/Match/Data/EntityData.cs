namespace Taloran.Shared.Game.Data;

/// <summary>What an entity is made from.</summary>
public class EntityData
{
    public required string Name { get; init; }

    /// <summary>The name by which actions and bots speak of this kind of entity.</summary>
    public string Key => Name;

    public override string ToString() => Name;
}
