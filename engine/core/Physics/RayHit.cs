namespace Engine.Physics;

/// <summary>A collider that a ray or a moving sphere has hit after the given distance.</summary>
public readonly record struct RayHit(Collider Collider, float Distance) : IComparable<RayHit>
{
    public int CompareTo(RayHit other) => Distance.CompareTo(other.Distance);
}
