using System.Numerics;

namespace Engine.Interface;

/// <summary>Arranges its children in rows of equal cells, starting at the top left.</summary>
public sealed class Grid : Layout
{
    public Vector2 CellSize { get; set; } = new(100);

    /// <summary>The number of cells in a row, or 0 for as many as fit.</summary>
    public int Columns { get; set; }

    /// <summary>Whether the cells of an incomplete last row are widened until they fill it.</summary>
    public bool FillsLastRow { get; set; }

    protected override void AddSettings(ref HashCode hash) => hash.Add((CellSize, Columns, FillsLastRow));

    protected override void PlaceCells(IReadOnlyList<Rectangle> cells)
    {
        var pitch = CellSize + Spacing;
        var width = Rectangle.Size.X - 2 * Padding.X + Spacing.X;
        var columns = Columns > 0 ? Columns : Math.Max(1, (int)(width / pitch.X + 0.001f));
        var used = new Vector2(Math.Min(columns, cells.Count), (cells.Count + columns - 1) / columns);
        var corner = Fit(Vector2.Max(used * pitch - Spacing, Vector2.Zero), width: Columns > 0, height: true);
        var complete = cells.Count - cells.Count % columns;
        for (var i = 0; i < cells.Count; i++)
        {
            var size = CellSize;
            if (FillsLastRow && i >= complete)
                size.X = columns * pitch.X / (cells.Count - complete) - Spacing.X;
            cells[i].Size = size;
            PlaceCell(cells[i], corner + (size + Spacing) * new Vector2(i % columns, -(i / columns)));
        }
    }
}
