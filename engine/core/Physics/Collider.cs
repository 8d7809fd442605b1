using System.Numerics;
using Engine.Content;
using Engine.Scenes;

namespace Engine.Physics;

/// <summary>A sphere around its object, on the object's layer. Volumes and queries detect it.</summary>
public sealed class Collider : Component
{
    /// <summary>The radius in world units.</summary>
    [AuthoredRange(0, 1000)]
    public float Radius { get; set; } = 0.5f;

    /// <summary>The position of the centre relative to the object.</summary>
    public Vector3 Centre { get; set; }

    internal int Slot { get; set; } = -1;

    internal Vector3 WorldCentre => Object.Position + Centre;

    protected internal override void OnEnabled() => Scene.Physics.Add(this);

    protected internal override void OnDisabled() => Scene.Physics.Remove(this);

    protected internal override void OnSceneChanged(Scene previous)
    {
        if (!previous.Physics.Remove(this))
            return;
        Scene.Physics.Add(this);
    }
}
