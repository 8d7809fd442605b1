using System.Numerics;
using Engine.Scenes;
using Taloran.Shared.Game.Entities;

namespace Taloran.Shared.Game.Util;

/// <summary>A position to move to, usually on a terrain. Equality compares the terrains, not the positions.</summary>
public readonly struct Waypoint(Vector3 position, TerrainEntity? terrain) : IEquatable<Waypoint>
{
    public Waypoint(TerrainEntity terrain)
        : this(terrain.Position, terrain)
    {
    }

    public Vector3 Position { get; } = position;

    public TerrainEntity? Terrain { get; } = terrain;

    /// <summary>The id of the terrain's map node, or null if the waypoint is not on a terrain.</summary>
    public string? NodeId => Terrain.Exists() ? Terrain.NodeId : null;

    /// <summary>The id of the terrain's map node, or "none".</summary>
    public string Identifier => NodeId ?? "none";

    public static bool operator ==(Waypoint one, Waypoint other) => one.Equals(other);

    public static bool operator !=(Waypoint one, Waypoint other) => !one.Equals(other);

    public bool Equals(Waypoint other) => Identifier == other.Identifier;

    public override bool Equals(object? obj) => obj is Waypoint other && Equals(other);

    public override int GetHashCode() => Identifier.GetHashCode();

    public override string ToString() => $"{Position} - {Identifier}";
}
