using System.Numerics;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Simulation.Formations;

/// <summary>The arrangement of troops within a line of the formation.</summary>
public static class FormationLines
{
    /// <summary>The distance between neighbouring slots, in world units.</summary>
    public const float DisplacementUnit = 0.6f;

    public const int MaximumTroopsPerLine = 4;

    private const double ColumnExponent = 0.3333333333333333;
    private const float DepthOfRow = 1.35f;

    /// <summary>All lines, from back to front.</summary>
    public static readonly FormationLine[] All = Enum.GetValues<FormationLine>();

    public static readonly int Count = All.Length;

    /// <summary>Returns how many troops of a line stand side by side.</summary>
    public static int Columns(int amount) =>
        amount == 0 ? 0 : Math.Min(MaximumTroopsPerLine, (int)Math.Ceiling(amount / Math.Pow(amount, ColumnExponent)));

    /// <summary>Returns the number of rows in a line with this many troops.</summary>
    public static int Rows(int amount)
    {
        var columns = Columns(amount);
        return columns == 0 ? 0 : (amount + columns - 1) / columns;
    }

    /// <summary>Returns the depth that a line takes up in the formation, in multiples of <see cref="DisplacementUnit"/>.</summary>
    public static float Depth(int amount) => Rows(amount) * DepthOfRow;

    /// <summary>Returns the slot of a troop, relative to the position of its line.</summary>
    public static Vector3 LineDisplacement(int index, int amount, Team team)
    {
        var columns = Columns(amount);
        var x = index % columns - (columns - 1) * 0.5f;
        var z = index / columns;
        // Visitor's formation is the same, but rotated by 180 degrees.
        return (team == Team.Home ? DisplacementUnit : -DisplacementUnit) * new Vector3(x, 0, z);
    }
}
