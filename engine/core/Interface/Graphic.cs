using Engine.Graphics;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>Something that is seen in its object's area and can be in the way of the pointer.</summary>
public abstract class Graphic : Element, IColored
{
    public Color Color { get; set; } = Color.White;

    /// <summary>Whether the pointer meets this; a press then goes no deeper.</summary>
    public bool ReceivesHits { get; set; } = true;

    internal override void Attach(SceneObject owner)
    {
        base.Attach(owner);
        if (Rectangle.Graphic != null)
            throw new InvalidOperationException($"'{owner.Name}' shows a {Rectangle.Graphic.GetType().Name} already; put the {GetType().Name} on an object below it.");
        Rectangle.Graphic = this;
    }

    internal override void Detach() => Rectangle.Graphic = null;

    /// <summary>Adds what is to be seen to a picture.</summary>
    internal abstract void Draw(in Pen pen);
}
