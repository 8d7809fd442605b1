using System.Numerics;
using Engine;

namespace Taloran.Client.Game.Input;

/// <summary>
/// Radial menu layout: puts the cards of a build menu on a circle around its terrain, inside an area, off the terrains beside it,
/// and each as near as possible to its own direction, in which fingers find it on every terrain. Where there is too little room
/// the cards shrink, and at last the circle moves away. All places are pixels.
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

    // The distance at which no card is tapped in place of another. They keep it on the way to their own directions.
    private const float Comfort = 1.2f;

    // The sizes that are tried, and which share of the way to the middle of the area the circle may move for each.
    private static readonly (float Scale, float Move)[] Sizes = [(1, 0.12f), (0.9f, 0.12f), (0.8f, 1)];

    private readonly List<Spot> _free = [];
    private readonly List<Spot> _taken = [];
    private Spot[] _spots = [];

    /// <summary>The middle of the circle.</summary>
    public Vector2 Centre { get; private set; }

    /// <summary>The size of circle and cards.</summary>
    public float Scale { get; private set; } = 1;

    /// <summary>The middles of the cards. With room enough the first is above the terrain, and the others follow clockwise.</summary>
    public IEnumerable<Vector2> Places => _spots.Select(static spot => spot.Place);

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
        _spots = [.. Enumerable.Range(0, cards).Select(card => SpotAt(Degrees * card / cards))];
    }

    private static int Difference(int angle, int other) => Math.Abs((angle - other + 3 * Degrees / 2) % Degrees - Degrees / 2);

    /// <summary>Searches for the widest spacing of all cards around the centre; false when there is no room.</summary>
    private bool Spread(int cards)
    {
        _free.Clear();
        for (var angle = 0; angle < Degrees; angle += DegreesBetweenPlaces)
        {
            if (SpotAt(angle) is var spot && IsFree(spot.Place))
                _free.Add(spot);
        }
        var widest = 0f;
        for (var gap = 1f; gap < Loosest && Fill(cards, gap); gap += Loosening)
            widest = gap;
        if (widest == 0)
            return false;
        TurnHome(cards);
        MoveHome(Math.Min(widest, Comfort));
        return true;
    }

    /// <summary>Gives each place to the card whose direction it comes nearest to, all in their order.</summary>
    private void TurnHome(int cards)
    {
        var turn = Enumerable.Range(0, cards).MinBy(turn => Enumerable.Range(0, cards).Sum(card => Difference(_spots[(card + turn) % cards].Angle, Degrees * card / cards)));
        _spots = [.. _spots[turn..], .. _spots[..turn]];
    }

    /// <summary>Moves the cards towards their own directions for as long as one of them can.</summary>
    /// <param name="gap">How far apart they stay.</param>
    private void MoveHome(float gap)
    {
        for (var moved = true; moved;)
        {
            moved = false;
            for (var card = 0; card < _spots.Length; card++)
            {
                var home = Degrees * card / _spots.Length;
                foreach (var spot in _free)
                {
                    if (Difference(spot.Angle, home) >= Difference(_spots[card].Angle, home)
                        || _spots.Where((_, other) => other != card).Any(other => Distance(spot.Place, other.Place) < gap))
                        continue;
                    _spots[card] = spot;
                    moved = true;
                }
            }
        }
    }

    private bool Fill(int cards, float gap)
    {
        for (var start = 0; start < _free.Count; start += PlacesBetweenStarts)
        {
            _taken.Clear();
            for (var i = 0; i < _free.Count && _taken.Count < cards; i++)
            {
                var spot = _free[(start + i) % _free.Count];
                if (_taken.TrueForAll(other => Distance(spot.Place, other.Place) >= gap))
                    _taken.Add(spot);
            }
            if (_taken.Count < cards)
                continue;
            _spots = [.. _taken];
            return true;
        }
        return false;
    }

    private Spot SpotAt(int angle)
    {
        var (sin, cos) = MathF.SinCos(float.DegreesToRadians(angle));
        return new Spot(angle, Centre + new Vector2(sin, cos) * radius * Scale);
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

    /// <param name="Angle">Clockwise from above the centre.</param>
    private readonly record struct Spot(int Angle, Vector2 Place);
}
