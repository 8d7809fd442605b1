using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>
/// Draws the interface elements on its object and the object's descendants. On an object in the world, the canvas is a billboard that
/// faces the camera.
/// </summary>
public sealed class Canvas : Element, IStageItem
{
    /// <summary>
    /// On the screen, canvases with a higher order are on top. If the order is the same, the canvas that appeared last is on top. In the
    /// world, the order is the canvas's layer.
    /// </summary>
    public int Order { get; set; }

    int IStageItem.Layer => Order;

    float IStageItem.Depth => Object.Position.Z;

    void IStageItem.Draw(DrawList drawList, Camera camera, float scale)
    {
        var position = Object.Position;
        var origin = camera.Project(position, scale) - new Vector2(position.X, position.Y) * scale;
        CanvasPainter.Draw(drawList, this, new Matrix3x2(scale, 0, 0, scale, origin.X, origin.Y), scale * Object.Scale.X);
    }

    protected internal override void OnEnabled()
    {
        if (Root.Rectangle == null)
            Host.Stage.Add(this);
        else
            Host.Interface.Canvases.Add(this);
    }

    protected internal override void OnDisabled()
    {
        Host.Stage.Remove(this);
        Host.Interface.Canvases.Remove(this);
    }

    internal override void Attach(SceneObject owner)
    {
        base.Attach(owner);
        Rectangle.Canvas = this;
    }

    internal override void Detach() => Rectangle.Canvas = null;

    private SceneObject Root
    {
        get
        {
            var root = Object;
            while (root.Parent != null)
                root = root.Parent;
            return root;
        }
    }
}
