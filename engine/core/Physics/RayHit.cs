namespace Engine.Physics;

/// <summary>A collider that a ray or a moving ball met, and how far along its way.</summary>
public readonly record struct RayHit(Collider Collider, float Distance) : IComparable<RayHit>
{
    public int CompareTo(RayHit other) => Distance.CompareTo(other.Distance);
}
