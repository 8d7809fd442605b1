using System.Numerics;
using Engine.Interface;

namespace Taloran.Client.Views.Common;

/// <summary>Arranges its children in lines of equal cells. An incomplete last line is aligned separately.</summary>
public sealed class FlexGridLayoutGroup : Layout
{
    public Vector2 CellSize { get; set; } = new(100);

    /// <summary>
    /// The number of columns, or 0 to calculate it from <see cref="Rows"/>. If both are 0, each line has as many cells as fit into it.
    /// </summary>
    public int Columns { get; set; }

    public int Rows { get; set; }

    /// <summary>Whether lines run from top to bottom instead of sideways.</summary>
    public bool Vertical { get; set; }

    public bool FromRight { get; set; }

    public bool FromBottom { get; set; }

    protected override void AddSettings(ref HashCode hash) => hash.Add((CellSize, Columns, Rows, Vertical, FromRight, FromBottom));

    protected override void PlaceCells(IReadOnlyList<Rectangle> cells)
    {
        var count = cells.Count;
        if (count == 0)
            return;
        var pitch = CellSize + Spacing;
        var fitting = (Rectangle.Size - 2 * Padding + Spacing) / pitch + new Vector2(0.001f);
        var across = Columns > 0 ? Columns : Rows > 0 ? DivideRoundingUp(count, Rows) : Math.Max(1, (int)fitting.X);
        var down = Columns > 0 ? DivideRoundingUp(count, Columns) : Rows > 0 ? Rows : Math.Max(1, (int)fitting.Y);
        var line = Vertical ? down : across;
        var columns = Math.Min(across, Vertical ? DivideRoundingUp(count, line) : count);
        var rows = Math.Min(down, Vertical ? count : DivideRoundingUp(count, line));
        var rest = (count - 1) % line + 1;
        var corner = Begin(columns, rows);
        var lastCorner = Vertical ? Begin(columns, rest) : Begin(rest, rows);
        for (var i = 0; i < count; i++)
        {
            var (column, row) = Vertical ? (i / line, i % line) : (i % line, i / line);
            if (FromRight)
                column = columns - 1 - column;
            if (FromBottom)
                row = rows - 1 - row;
            cells[i].Size = CellSize;
            PlaceCell(cells[i], (i < count - rest ? corner : lastCorner) + pitch * new Vector2(column, -row));
        }

        Vector2 Begin(int width, int height) => Fit(pitch * new Vector2(width, height) - Spacing, width: false, height: false);
    }

    private static int DivideRoundingUp(int cells, int lines) => (cells + lines - 1) / lines;
}
