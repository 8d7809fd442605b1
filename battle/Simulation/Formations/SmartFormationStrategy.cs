using System.Numerics;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Simulation.Formations;

/// <summary>
/// Places troops in lines, one behind another, with riders at the front. Limits the marching speed of each troop to that of the
/// slowest troop in the lines ahead.
/// </summary>
public sealed class SmartFormationStrategy : IFormationStrategy
{
    private const float Unlimited = 1000;

    private readonly List<TroopEntity> _ordered = [];
    private readonly List<FormationElement> _elements = [];
    private readonly int[] _counts = new int[FormationLines.Count];
    private readonly int[] _indexes = new int[FormationLines.Count];
    private readonly float[] _lineOffsets = new float[FormationLines.Count];
    private readonly float[] _slowest = new float[FormationLines.Count];

    /// <summary>Returns one element per troop. The next call reuses the list.</summary>
    public IReadOnlyList<FormationElement> Format(LiveView<TroopEntity> troops)
    {
        _ordered.Clear();
        foreach (var troop in troops)
            _ordered.Add(troop);
        _ordered.Sort(Compare);
        Array.Clear(_counts);
        Array.Clear(_indexes);
        Array.Fill(_slowest, Unlimited);
        foreach (var troop in _ordered)
        {
            var line = (int)troop.FormationLine;
            _counts[line]++;
            _slowest[line] = MathF.Min(_slowest[line], troop.OriginalSpeed);
        }
        PlaceLines();
        _elements.Clear();
        foreach (var troop in _ordered)
        {
            var line = (int)troop.FormationLine;
            var lineOffset = new Vector3(0, 0, troop.Team == Team.Home ? _lineOffsets[line] : -_lineOffsets[line]);
            var offset = lineOffset + FormationLines.LineDisplacement(_indexes[line]++, _counts[line], troop.Team);
            _elements.Add(new FormationElement(troop, offset, MathF.Min(troop.OriginalSpeed, SlowestAhead(line))));
        }
        return _elements;
    }

    /// <summary>Calculates the offset of each line along the depth of the formation. Larger values are nearer to the front.</summary>
    private void PlaceLines()
    {
        var totalDepth = 0f;
        foreach (var count in _counts)
            totalDepth += FormationLines.Depth(count);
        var (depthBehind, nextFree) = (0f, float.NegativeInfinity);
        for (var line = 0; line < _counts.Length; line++)
        {
            if (_counts[line] == 0)
                continue;
            var depth = FormationLines.Depth(_counts[line]);
            var offset = (depthBehind + depth * 0.5f - totalDepth * 0.75f) * FormationLines.DisplacementUnit;
            // Prevents overlaps, for example if there are many rows of archers behind a few swordsmen.
            _lineOffsets[line] = MathF.Max(offset, nextFree);
            nextFree = _lineOffsets[line] + FormationLines.Rows(_counts[line]) * FormationLines.DisplacementUnit;
            depthBehind += depth;
        }
    }

    private float SlowestAhead(int line)
    {
        var slowest = Unlimited;
        for (var ahead = line + 1; ahead < _slowest.Length; ahead++)
            slowest = MathF.Min(slowest, _slowest[ahead]);
        return slowest;
    }

    // A total order: compares the ids last so that equal troops keep their slots from tick to tick.
    private static int Compare(TroopEntity one, TroopEntity other)
    {
        // Compares numbers because comparing enum values would box them each time.
        var order = ((int)one.FormationLine).CompareTo((int)other.FormationLine);
        if (order == 0)
            order = one.OriginalSpeed.CompareTo(other.OriginalSpeed);
        if (order == 0)
            order = one.MaxHealth.CompareTo(other.MaxHealth);
        return order == 0 ? one.Id.CompareTo(other.Id) : order;
    }
}
