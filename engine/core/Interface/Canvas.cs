using Engine.Scenes;

namespace Engine.Interface;

/// <summary>Draws all below its object as one sheet, above the sheets of lower order.</summary>
public sealed class Canvas : Element
{
    /// <summary>Sheets of higher order lie on top; of equal ones the one that was shown last.</summary>
    public int Order { get; set; }

    protected internal override void OnEnabled() => Host.Interface.Canvases.Add(this);

    protected internal override void OnDisabled() => Host.Interface.Canvases.Remove(this);

    internal override void Attach(SceneObject owner)
    {
        base.Attach(owner);
        Rectangle.Canvas = this;
    }
}
