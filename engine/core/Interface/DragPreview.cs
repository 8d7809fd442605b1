using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>Draws another object and its descendants a second time. The original stays in place.</summary>
public sealed class DragPreview : Graphic
{
    public DragPreview() => ReceivesHits = false;

    /// <summary>The object to draw. Nothing is shown while it is inactive or after it has been destroyed.</summary>
    public SceneObject? Source { get; set; }

    internal override void Draw(in Pen pen)
    {
        if (Source.Exists() && Source.Active && Source.Rectangle is { } area && Matrix3x2.Invert(area.ToWorld, out var toSource))
            new CanvasPainter(pen.List, area.Canvas, toSource * pen.Transform, pen.BaseScale).Draw(Source, pen.Opacity);
    }
}
