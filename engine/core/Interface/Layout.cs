using Engine.Scenes;

namespace Engine.Interface;

/// <summary>Places the children of its object by a rule.</summary>
public abstract class Layout : Element
{
    /// <summary>Places the children; true when anything changed.</summary>
    internal abstract bool Arrange();

    internal override void Attach(SceneObject owner)
    {
        base.Attach(owner);
        Rectangle.Layout = this;
    }

    protected internal override void OnEnabled() => Host.Interface.Layouts.Add(this);

    protected internal override void OnDisabled() => Host.Interface.Layouts.Remove(this);
}
