using System.Numerics;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Simulation.Formations;

/// <summary>Places troops in a circle, which grows with their number. No group uses this formation yet.</summary>
public sealed class CircleFormationStrategy : IFormationStrategy
{
    private const float RadiusPerTroop = 0.1f;

    public IReadOnlyList<FormationElement> Format(LiveView<TroopEntity> troops)
    {
        var ordered = troops.OrderBy(static troop => troop.Id).ToList();
        return [.. ordered.Select((troop, i) =>
            new FormationElement(troop, CircleDisplacement(i, ordered.Count, ordered.Count * RadiusPerTroop), troop.OriginalSpeed))];
    }

    private static Vector3 CircleDisplacement(int index, int amount, float radius)
    {
        var (sin, cos) = MathF.SinCos(MathF.Tau * index / amount);
        return new Vector3(sin, 0, cos) * radius;
    }
}
