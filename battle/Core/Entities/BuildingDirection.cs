namespace Taloran.Shared.Game.Entities;

/// <summary>The direction that a building faces.</summary>
public enum BuildingDirection
{
    Left,
    Right,
}

public static class BuildingDirectionExtensions
{
    public static BuildingDirection OppositeDirection(this BuildingDirection direction) =>
        direction == BuildingDirection.Left ? BuildingDirection.Right : BuildingDirection.Left;
}
