using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>Draws a canvas and everything on it.</summary>
/// <param name="view">Converts positions on the plane of the canvas to pixels.</param>
/// <param name="baseScale">The number of pixels per unit of the canvas, without the effect of animations.</param>
internal readonly ref struct CanvasPainter(DrawList drawList, Canvas? canvas, Matrix3x2 view, float baseScale)
{
    public static void Draw(DrawList drawList, Canvas canvas, Matrix3x2 view, float baseScale)
    {
        drawList.Clip = drawList.Frame;
        new CanvasPainter(drawList, canvas, view, baseScale).Draw(canvas.Object, GetInheritedOpacity(canvas.Object));
        drawList.Clip = drawList.Frame;
    }

    /// <summary>Draws an object and its descendants, except those on another canvas.</summary>
    public void Draw(SceneObject target, float opacity)
    {
        var previous = drawList.Clip;
        if (target.Rectangle is { } rectangle)
        {
            if (rectangle.Canvas is { Enabled: true } own && own != canvas)
                return;
            if (rectangle.Group is { Enabled: true } group)
                opacity *= group.Alpha;
            if (opacity <= 0)
                return;
            if (rectangle.Graphic is { Enabled: true } graphic)
                Draw(graphic, new Pen(drawList, rectangle.ToWorld * view, opacity, baseScale));
            if (rectangle.Clips)
            {
                drawList.Clip = previous.Intersect(ToPixels(rectangle.Bounds));
                if (drawList.Clip.Empty)
                {
                    drawList.Clip = previous;
                    return;
                }
            }
        }
        var cells = target.Rectangle?.Layout != null && drawList.Clip != drawList.Frame;
        var children = target.Children;
        for (var i = 0; i < children.Count; i++)
        {
            var child = children[i];
            if (child.ActiveSelf && !(cells && IsFarOutside(child, drawList.Clip)))
                Draw(child, opacity);
        }
        drawList.Clip = previous;
    }

    private static void Draw(Graphic graphic, in Pen pen)
    {
        try
        {
            graphic.Draw(pen);
        }
        catch (Exception error)
        {
            graphic.Host.ReportOnce(error, graphic);
        }
    }

    /// <summary>
    /// Culling: whether a list's cell is so far outside the visible part that it need not be drawn. Its content may extend beyond each
    /// edge by up to half of the cell's size.
    /// </summary>
    private bool IsFarOutside(SceneObject cell, in Box clip)
    {
        if (cell.Rectangle is not { } rectangle)
            return false;
        var bounds = ToPixels(rectangle.Bounds);
        var margin = bounds.Size / 2;
        return !new Box(bounds.Min - margin, bounds.Max + margin).Overlaps(clip);
    }

    private Box ToPixels(in Box bounds) => new(Vector2.Transform(bounds.Min, view), Vector2.Transform(bounds.Max, view));

    private static float GetInheritedOpacity(SceneObject target)
    {
        var opacity = 1f;
        for (var ancestor = target.Parent; ancestor != null; ancestor = ancestor.Parent)
        {
            if (ancestor.Rectangle?.Group is { Enabled: true } group)
                opacity *= group.Alpha;
        }
        return opacity;
    }
}
