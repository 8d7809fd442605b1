using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>Adds one canvas with all that lies on it to a picture.</summary>
/// <param name="view">Leads from the plane of the canvas to the picture's pixels.</param>
/// <param name="rest">Pixels for one unit of the canvas while nothing on it grows or shrinks.</param>
internal readonly ref struct SheetPainter(DrawList list, Canvas? canvas, Matrix3x2 view, float rest)
{
    public static void Draw(DrawList list, Canvas canvas, Matrix3x2 view, float rest)
    {
        list.Clip = list.Frame;
        new SheetPainter(list, canvas, view, rest).Draw(canvas.Object, OpacityAbove(canvas.Object));
        list.Clip = list.Frame;
    }

    /// <summary>Adds an object with all below it that lies on the same canvas.</summary>
    public void Draw(SceneObject target, float opacity)
    {
        var former = list.Clip;
        if (target.Rectangle is { } rectangle)
        {
            if (rectangle.Canvas is { Enabled: true } own && own != canvas)
                return;
            if (rectangle.Group is { Enabled: true } group)
                opacity *= group.Alpha;
            if (opacity <= 0)
                return;
            if (rectangle.Graphic is { Enabled: true } graphic)
                Draw(graphic, new Pen(list, rectangle.ToWorld * view, opacity, rest));
            if (rectangle.Clips)
            {
                list.Clip = former.Intersect(ToPicture(rectangle.Bounds));
                if (list.Clip.Empty)
                {
                    list.Clip = former;
                    return;
                }
            }
        }
        var cells = target.Rectangle?.Layout != null && list.Clip != list.Frame;
        var children = target.Children;
        for (var i = 0; i < children.Count; i++)
        {
            var child = children[i];
            if (child.ActiveSelf && !(cells && IsFarOutside(child, list.Clip)))
                Draw(child, opacity);
        }
        list.Clip = former;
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

    /// <summary>Culling: whether a cell of a list is so far out of sight that nothing which juts out of it can be seen.</summary>
    private bool IsFarOutside(SceneObject cell, in Box clip)
    {
        if (cell.Rectangle is not { } rectangle)
            return false;
        var bounds = ToPicture(rectangle.Bounds);
        var margin = bounds.Size / 2;
        return !new Box(bounds.Min - margin, bounds.Max + margin).Overlaps(clip);
    }

    private Box ToPicture(in Box bounds) => new(Vector2.Transform(bounds.Min, view), Vector2.Transform(bounds.Max, view));

    private static float OpacityAbove(SceneObject target)
    {
        var opacity = 1f;
        for (var place = target.Parent; place != null; place = place.Parent)
        {
            if (place.Rectangle?.Group is { Enabled: true } group)
                opacity *= group.Alpha;
        }
        return opacity;
    }
}
