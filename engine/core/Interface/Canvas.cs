using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>
/// Draws all below its object as one sheet, above the sheets of lower order. Below an object of the world the sheet
/// stands there as a billboard, upright to the camera.
/// </summary>
public sealed class Canvas : Element, IStaged
{
    /// <summary>Sheets of higher order lie on top; of equal ones the one that was shown last. In the world this is the layer.</summary>
    public int Order { get; set; }

    int IStaged.Layer => Order;

    float IStaged.Depth => Object.Position.Z;

    void IStaged.Draw(DrawList picture, Camera camera, float scale)
    {
        var position = Object.Position;
        var place = camera.Project(position, scale) - new Vector2(position.X, position.Y) * scale;
        SheetPainter.Draw(picture, this, new Matrix3x2(scale, 0, 0, scale, place.X, place.Y), scale * Object.Scale.X);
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
