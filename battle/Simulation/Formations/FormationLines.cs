using System.Numerics;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Simulation.Formations;

/// <summary>How troops of one line stand beside and behind each other.</summary>
public static class FormationLines
{
    /// <summary>Units between neighbouring slots.</summary>
    public const float DisplacementUnit = 0.6f;

    public const int MaximumTroopsPerLine = 4;

    private const double ColumnExponent = 0.3333333333333333;
    private const float DepthOfRow = 1.35f;

    /// <summary>All lines from the back to the front.</summary>
    public static readonly FormationLine[] All = Enum.GetValues<FormationLine>();

    public static readonly int Count = All.Length;

    /// <summary>How many troops of a line stand side by side.</summary>
    public static int Columns(int amount) =>
        amount == 0 ? 0 : Math.Min(MaximumTroopsPerLine, (int)Math.Ceiling(amount / Math.Pow(amount, ColumnExponent)));

    /// <summary>How many rows a line has.</summary>
    public static int Rows(int amount)
    {
        var columns = Columns(amount);
        return columns == 0 ? 0 : (amount + columns - 1) / columns;
    }

    /// <summary>How much of the formation's depth a line takes.</summary>
    public static float Depth(int amount) => Rows(amount) * DepthOfRow;

    /// <summary>The slot of one troop within its line, seen from the line's place.</summary>
    public static Vector3 LineDisplacement(int index, int amount, Team team)
    {
        var columns = Columns(amount);
        var x = index % columns - (columns - 1) * 0.5f;
        var z = index / columns;
        // The other side's formation is the same one turned half a turn.
        return (team == Team.Home ? DisplacementUnit : -DisplacementUnit) * new Vector3(x, 0, z);
    }
}
