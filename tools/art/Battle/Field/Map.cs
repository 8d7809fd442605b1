using System.Numerics;

namespace Taloran.Art.Battle.Field;

/// <summary>Where a map's terrains lie in the world, the roads between them, and the water on its land.</summary>
/// <param name="Roads">Pairs of places, with how far the road bends to its left.</param>
/// <param name="Ponds">Middle and half width of each pond.</param>
/// <param name="River">Whether a river crosses the middle.</param>
public sealed record Map(string Name, Vector2[] Places, (int From, int To, float Bend)[] Roads, (Vector2 Middle, float Size)[] Ponds, bool River = false)
{
    public static IReadOnlyList<Map> All { get; } =
    [
        new("first_steps", [new(-2, 5), new(1.5f, 12.5f), new(-1.5f, 22), new(2, 29.5f)],
            [(0, 1, .4f), (1, 2, -.45f), (2, 3, .4f)],
            [(new(-3.2f, 14.6f), .95f), (new(3.3f, 19.8f), .8f)]),
        new("twin_fords", [new(-2, 5), new(2.3f, 9.5f), new(-2.6f, 13), new(2.6f, 21.5f), new(-2.3f, 25), new(2, 29.5f), new(0, 17.25f)],
            [(0, 1, .3f), (0, 2, -.35f), (1, 3, -.3f), (2, 4, .3f), (2, 6, .2f), (3, 6, .2f), (3, 5, -.35f), (4, 5, .3f)],
            [], River: true),
        new("three_roads", [new(-2, 5), new(2.8f, 7.4f), new(-2.8f, 11.2f), new(3.2f, 13.6f), new(0, 17.25f), new(-3.2f, 20.9f), new(2.8f, 23.3f), new(-2.8f, 27.1f), new(2, 29.5f)],
            [(0, 1, .3f), (0, 2, -.35f), (1, 3, .3f), (2, 4, .3f), (2, 5, -.35f), (3, 4, -.3f), (3, 6, -.35f), (4, 5, .3f), (4, 6, .3f), (5, 7, .3f), (6, 8, -.3f), (7, 8, .3f)],
            [(new(.15f, 23.2f), .95f), (new(-.1f, 11.2f), .75f)]),
    ];

    /// <summary>The castles stand on the same places in every map.</summary>
    private static readonly Vector2[] Castles = [new(-3.6f, 3.8f), new(3.6f, 30.7f)];

    /// <summary>How far a point is from where troops stand, walk or fight; below zero it is there.</summary>
    public float Freedom(Vector2 point)
    {
        const float Terrain = 2.05f, Castle = 1.9f, Column = 1.15f;
        return MathF.Min(
            MathF.Min(Places.Min(p => Vector2.Distance(p, point)) - Terrain, Castles.Min(c => Vector2.Distance(c, point)) - Castle),
            Roads.Min(r => FromLine(Places[r.From], Places[r.To], point)) - Column);
    }

    /// <summary>Distance from the middle of the nearest road.</summary>
    public float FromRoad(Vector2 point) => Roads.Min(r => Enumerable.Range(0, 25).Min(i => Vector2.Distance(point, Road(r, i / 24f))));

    public float FromPond(Vector2 point) => Ponds.Length == 0 ? float.MaxValue : Ponds.Min(p => Vector2.Distance(p.Middle, point) - p.Size);

    public Vector2 Road((int From, int To, float Bend) road, float part)
    {
        var (from, to) = (Places[road.From], Places[road.To]);
        var along = to - from;
        var left = Vector2.Normalize(new Vector2(-along.Y, along.X));
        return from + along * part + left * (road.Bend * MathF.Sin(part * MathF.PI));
    }

    private static float FromLine(Vector2 from, Vector2 to, Vector2 point)
    {
        var along = to - from;
        var part = Math.Clamp(Vector2.Dot(point - from, along) / along.LengthSquared(), 0, 1);
        return Vector2.Distance(point, from + along * part);
    }
}
