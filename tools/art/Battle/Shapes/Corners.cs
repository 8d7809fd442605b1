namespace Taloran.Art.Battle.Shapes;

/// <summary>The corners of a square, used to place legs, wheels and posts.</summary>
public static class Corners
{
    public static IReadOnlyList<(int X, int Z)> All { get; } = [(1, 1), (-1, 1), (1, -1), (-1, -1)];
}
