using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>Drag preview: shows another object, with all below it, a second time in its own place, so that what is dragged stays where it was.</summary>
public sealed class DragPreview : Graphic
{
    public DragPreview() => ReceivesHits = false;

    /// <summary>What is shown; nothing when it is gone.</summary>
    public SceneObject? Source { get; set; }

    internal override void Draw(in Pen pen)
    {
        if (Source.Exists() && Source.Active && Source.Rectangle is { } area && Matrix3x2.Invert(area.ToWorld, out var toSource))
            new CanvasPainter(pen.List, area.Canvas, toSource * pen.Transform, pen.BaseScale).Draw(Source, pen.Opacity);
    }
}
