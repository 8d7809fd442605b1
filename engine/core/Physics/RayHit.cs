namespace Engine.Physics;

/// <summary>A collider that a ray or a moving sphere has hit, with its distance from the start.</summary>
public readonly record struct RayHit(Collider Collider, float Distance) : IComparable<RayHit>
{
    public int CompareTo(RayHit other) => Distance.CompareTo(other.Distance);
}
