using System.Numerics;

namespace Engine.Scenes;

/// <summary>A component that determines the position of its object, for example from the size of the screen. An object can only have one.</summary>
public abstract class Placement : Component
{
    internal override void Attach(SceneObject owner)
    {
        if (owner.Placement != null)
            throw new InvalidOperationException($"'{owner.Name}' already has a {owner.Placement.GetType().Name}.");
        base.Attach(owner);
        owner.Placement = this;
        owner.InvalidateWorldTransform();
    }

    internal override void Detach() => throw new InvalidOperationException($"'{Object.Name}' cannot exist without its {GetType().Name}.");

    /// <summary>Calculates the local position. Returns an additional scale, which only applies to objects without a parent.</summary>
    internal abstract float UpdatePosition(ref Vector3 position);

    /// <summary>Adapts to a local position that other code has set on the object.</summary>
    internal abstract void MoveTo(Vector3 position);
}

/// <summary>Adds a placement of the given type to each object that gets this component, unless the object already has a placement.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class PlacedByAttribute(Type placement) : Attribute
{
    public Type Placement { get; } = placement;
}
