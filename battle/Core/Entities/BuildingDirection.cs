namespace Taloran.Shared.Game.Entities;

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
