/*
 * Adds up the cells' sizes along one axis and takes the largest across it, then places the cells
 * one after another, rightwards or downwards; in a row, texts that fit their width share what the
 * other cells leave.
 */
using System.Numerics;

namespace Engine.Interface;

/// <summary>Arranges its children in a single row or column.</summary>
public sealed class Stack : Layout
{
    /// <summary>Whether the children are side by side instead of one below the other.</summary>
    public bool Horizontal { get; set; }

    protected override void AddSettings(ref HashCode hash) => hash.Add(Horizontal);

    protected override float GetMaxTextWidth(List<Rectangle> cells)
    {
        var (width, texts) = (Rectangle.Size.X - 2 * Padding.X, 0);
        if (!Horizontal)
            return Math.Max(width, 0);
        foreach (var cell in cells)
        {
            if (cell.Graphic is Text { FitsWidth: true })
                texts++;
            else
                width -= cell.Size.X;
        }
        // With 280 inside the padding, one other cell 80 wide, two texts and a spacing of 10, each
        // text gets (280 - 80 - 20) / 2 = 90.
        return texts == 0 ? 0 : Math.Max((width - (cells.Count - 1) * Spacing.X) / texts, 0);
    }

    protected override void PlaceCells(IReadOnlyList<Rectangle> cells)
    {
        var along = Horizontal ? Vector2.UnitX : Vector2.UnitY;
        var across = Vector2.One - along;
        var content = Vector2.Zero;
        foreach (var cell in cells)
            content = (content + cell.Size + (content == Vector2.Zero ? Vector2.Zero : Spacing)) * along + Vector2.Max(content, cell.Size) * across;
        var corner = Fit(content, Horizontal, !Horizontal);
        var align = Align.Span().Centre;
        foreach (var cell in cells)
        {
            var free = (content - cell.Size) * across;
            // Y points upwards, so free height lowers the cell: of 20 free units, by 0 if align.Y
            // is 1, by 10 if it is 0.5.
            PlaceCell(cell, corner + new Vector2(free.X * align.X, -free.Y * (1 - align.Y)));
            corner += (cell.Size + Spacing) * along * new Vector2(1, -1);
        }
    }
}
