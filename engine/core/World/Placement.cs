using System.Numerics;

namespace Engine.Scenes;

/// <summary>A component that decides where its object stands, such as by the size of the screen. An object has one at most.</summary>
public abstract class Placement : Component
{
    internal override void Attach(SceneObject owner)
    {
        if (owner.Placement != null)
            throw new InvalidOperationException($"'{owner.Name}' has a {owner.Placement.GetType().Name} already.");
        base.Attach(owner);
        owner.Placement = this;
        owner.InvalidateWorldTransform();
    }

    internal override void Detach() => throw new InvalidOperationException($"'{Object.Name}' cannot live without its {GetType().Name}.");

    /// <summary>Works out the local position; answers how many units of the world one of the own is.</summary>
    internal abstract float UpdatePosition(ref Vector3 position);

    /// <summary>Takes over a local position that somebody gave the object.</summary>
    internal abstract void MoveTo(Vector3 position);
}

/// <summary>Names the kind of placement that an object gets together with such a component, if it has none yet.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class PlacedByAttribute(Type placement) : Attribute
{
    public Type Placement { get; } = placement;
}
