using System.Numerics;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Simulation.Formations;

/// <summary>Places troops line behind line, the riders in front, and lets no line outrun a slower one ahead of it.</summary>
public sealed class SmartFormationStrategy : IFormationStrategy
{
    private const float Unlimited = 1000;

    private readonly List<TroopEntity> _ordered = [];
    private readonly List<FormationElement> _elements = [];
    private readonly int[] _counts = new int[FormationLines.Count];
    private readonly int[] _indexes = new int[FormationLines.Count];
    private readonly float[] _slowest = new float[FormationLines.Count];

    /// <summary>One element for each troop; the list is used again by the next call.</summary>
    public IReadOnlyList<FormationElement> Format(LiveView<TroopEntity> troops)
    {
        _ordered.Clear();
        foreach (var troop in troops)
            _ordered.Add(troop);
        _ordered.Sort(Order);
        Array.Clear(_counts);
        Array.Clear(_indexes);
        Array.Fill(_slowest, Unlimited);
        foreach (var troop in _ordered)
        {
            var line = (int)troop.FormationLine;
            _counts[line]++;
            _slowest[line] = MathF.Min(_slowest[line], troop.OriginalSpeed);
        }
        _elements.Clear();
        foreach (var troop in _ordered)
        {
            var line = (int)troop.FormationLine;
            var offset = OffsetForLine(line, troop.Team) + FormationLines.LineDisplacement(_indexes[line]++, _counts[line], troop.Team);
            _elements.Add(new FormationElement(troop, offset, MathF.Min(troop.OriginalSpeed, SlowestAhead(line))));
        }
        return _elements;
    }

    /// <summary>The place of a line in the depth of the formation, which is centred on its group.</summary>
    private Vector3 OffsetForLine(int line, Team team)
    {
        var own = FormationLines.Depth(_counts[line]) * 0.5f;
        var (ahead, behind) = (own, own);
        for (var other = 0; other < _counts.Length; other++)
        {
            if (other > line)
                ahead += FormationLines.Depth(_counts[other]);
            else if (other < line)
                behind += FormationLines.Depth(_counts[other]);
        }
        var back = ((ahead - behind) * 0.5f + (ahead + behind) * 0.25f) * FormationLines.DisplacementUnit;
        return new Vector3(0, 0, team == Team.Home ? -back : back);
    }

    private float SlowestAhead(int line)
    {
        var slowest = Unlimited;
        for (var ahead = line + 1; ahead < _slowest.Length; ahead++)
            slowest = MathF.Min(slowest, _slowest[ahead]);
        return slowest;
    }

    // A total order: the id comes last so that equal troops keep their slots from tick to tick.
    private static int Order(TroopEntity one, TroopEntity other)
    {
        // As numbers: comparing enumerations boxes them, thousands of times here.
        var order = ((int)one.FormationLine).CompareTo((int)other.FormationLine);
        if (order == 0)
            order = one.OriginalSpeed.CompareTo(other.OriginalSpeed);
        if (order == 0)
            order = one.MaxHealth.CompareTo(other.MaxHealth);
        return order == 0 ? one.Id.CompareTo(other.Id) : order;
    }
}
