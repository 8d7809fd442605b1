using Engine.Graphics;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>A component that can draw in its object's area and be hit by the pointer.</summary>
public abstract class Graphic : Element, IColored
{
    public Color Color { get; set; } = Color.White;

    /// <summary>Whether the pointer can hit this component. A press then does not reach what is behind it.</summary>
    public bool ReceivesHits { get; set; } = true;

    internal override void Attach(SceneObject owner)
    {
        base.Attach(owner);
        if (Rectangle.Graphic != null)
            throw new InvalidOperationException($"'{owner.Name}' already shows a {Rectangle.Graphic.GetType().Name}; put the {GetType().Name} on a child object.");
        Rectangle.Graphic = this;
    }

    internal override void Detach() => Rectangle.Graphic = null;

    internal abstract void Draw(in Pen pen);
}
