using System.Numerics;
using Engine;

namespace Taloran.Client.Game.Input;

/// <summary>
/// Radial menu layout: puts the cards of a build menu on a circle around its terrain, inside an area, off the terrains beside it, and as far
/// apart as there is room. Where there is too little the cards shrink, and at last the circle moves away. All places are pixels.
/// </summary>
/// <param name="area">Where cards may lie.</param>
/// <param name="neighbours">The middles of the terrains beside it, which can still be tapped.</param>
/// <param name="radius">That of the circle at full size.</param>
/// <param name="card">The size of a card.</param>
internal sealed class CardRing(Box area, IReadOnlyList<Vector2> neighbours, float radius, Vector2 card)
{
    private const int Degrees = 360;
    private const int DegreesBetweenPlaces = 3;
    private const int PlacesBetweenStarts = 4;
    private const int Moves = 12;

    // How far from a card's middle a neighbour is free, in sizes of a card.
    private const float Freedom = 0.6f;

    // By how many sizes of a card their distances grow while there is room, and up to which.
    private const float Loosening = 0.04f;
    private const float Loosest = 5;

    // The sizes that are tried, and which share of the way to the middle of the area the circle may move for each.
    private static readonly (float Scale, float Move)[] Sizes = [(1, 0.12f), (0.9f, 0.12f), (0.8f, 1)];

    private readonly List<Vector2> _free = [];
    private readonly List<Vector2> _taken = [];

    /// <summary>The middle of the circle.</summary>
    public Vector2 Centre { get; private set; }

    /// <summary>The size of circle and cards.</summary>
    public float Scale { get; private set; } = 1;

    /// <summary>The middles of the cards, clockwise.</summary>
    public IReadOnlyList<Vector2> Places { get; private set; } = [];

    public void Surround(Vector2 terrain, int cards)
    {
        foreach (var (scale, farthest) in Sizes)
        {
            Scale = scale;
            for (var move = 0; move <= Moves; move++)
            {
                Centre = Vector2.Lerp(terrain, area.Centre, farthest * move / Moves);
                if (Spread(cards))
                    return;
            }
        }
        // No window of use is that small.
        Places = [.. Enumerable.Range(0, cards).Select(card => PlaceAt(Degrees * card / cards))];
    }

    /// <summary>Searches for the widest spacing of all cards around the centre; false when there is no room.</summary>
    private bool Spread(int cards)
    {
        _free.Clear();
        for (var angle = 0; angle < Degrees; angle += DegreesBetweenPlaces)
        {
            if (PlaceAt(angle) is var place && IsFree(place))
                _free.Add(place);
        }
        var found = false;
        for (var gap = 1f; gap < Loosest && Fill(cards, gap); gap += Loosening)
            found = true;
        return found;
    }

    private bool Fill(int cards, float gap)
    {
        for (var start = 0; start < _free.Count; start += PlacesBetweenStarts)
        {
            _taken.Clear();
            for (var i = 0; i < _free.Count && _taken.Count < cards; i++)
            {
                var place = _free[(start + i) % _free.Count];
                if (_taken.TrueForAll(other => Distance(place, other) >= gap))
                    _taken.Add(place);
            }
            if (_taken.Count < cards)
                continue;
            Places = [.. _taken];
            return true;
        }
        return false;
    }

    /// <param name="angle">0 is above the centre.</param>
    private Vector2 PlaceAt(int angle)
    {
        var (sin, cos) = MathF.SinCos(float.DegreesToRadians(angle));
        return Centre + new Vector2(sin, cos) * radius * Scale;
    }

    private bool IsFree(Vector2 place)
    {
        var taken = new Box(place - card * Scale / 2, place + card * Scale / 2);
        return taken.Intersect(area) == taken && neighbours.All(neighbour => Distance(place, neighbour) >= Freedom);
    }

    private float Distance(Vector2 one, Vector2 other)
    {
        var way = Vector2.Abs(one - other) / (card * Scale);
        return Math.Max(way.X, way.Y);
    }
}
