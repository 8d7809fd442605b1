using System.Numerics;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Entities.Interfaces;

/// <summary>Troops that stand or march together. A troop belongs to one group at most.</summary>
public interface IGroup : IPositionable
{
    /// <summary>The members. Change them with the extension methods, which also update <see cref="TroopEntity.Group"/>.</summary>
    LiveSet<TroopEntity> Troops { get; }

    /// <summary>The position that each member walks to, usually its formation slot, in world coordinates.</summary>
    Dictionary<TroopEntity, Vector3> Formation { get; }

    Path Path { get; }

    /// <summary>Returns whether a troop may join the group without an order.</summary>
    bool CanGroup(TroopEntity other);
}

public static class GroupExtensions
{
    /// <summary>Moves a troop from its previous group to this one.</summary>
    public static void Add(this IGroup group, TroopEntity troop)
    {
        if (!group.Troops.Add(troop))
            return;
        troop.Group?.Remove(troop);
        troop.Group = group;
    }

    public static void Remove(this IGroup group, TroopEntity troop)
    {
        if (group.Troops.Remove(troop))
            troop.Group = null;
    }

    public static void AddAll(this IGroup group, IEnumerable<TroopEntity> troops)
    {
        foreach (var troop in troops)
            group.Add(troop);
    }
}

/// <summary>Arranges the troops of a group in a formation.</summary>
public interface IFormationStrategy
{
    /// <summary>Returns one element for each troop.</summary>
    IReadOnlyList<FormationElement> Format(LiveView<TroopEntity> troops);
}

/// <summary>A troop's slot in a formation, as an offset from the group, and its marching speed.</summary>
public readonly record struct FormationElement(TroopEntity Troop, Vector3 Offset, float Speed);
