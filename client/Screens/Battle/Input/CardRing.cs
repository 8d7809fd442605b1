using System.Numerics;
using Engine;

namespace Taloran.Client.Game.Input;

/// <summary>
/// Radial menu layout: cards side by side on the upper part of a wide ring, clockwise, over the terrain that they are for. The ring
/// has the same shape everywhere and only moves as a whole, so that fingers learn it. All places are units of the interface.
/// </summary>
public sealed class CardRing
{
    private const float Radius = 1100;

    // The distance between neighbours, in widths of a card, and between rows, in heights.
    private const float Gap = 1.02f;
    private const float RowGap = 1.06f;

    // As many as there is room for in the narrowest window.
    private const int MaxInRow = 7;

    // How far the lowest card stays above the middle of its terrain: troops stand between them.
    private const float Lift = 150;

    // The distance between the places that are tried for the ring.
    private const float Step = 6;

    private readonly Vector2 _card;

    /// <param name="card">The size of a card.</param>
    public CardRing(int cards, Vector2 card)
    {
        _card = card;
        var places = new Vector2[cards];
        for (var i = 0; i < cards; i++)
        {
            var row = i / MaxInRow;
            var x = (i % MaxInRow - (Math.Min(cards - row * MaxInRow, MaxInRow) - 1) / 2f) * Gap * card.X;
            places[i] = new Vector2(x, MathF.Sqrt(Radius * Radius - x * x) - Radius + row * RowGap * card.Y);
        }
        Places = places;
    }

    /// <summary>The middles of the cards, seen from that of the first row, with y upwards.</summary>
    public IReadOnlyList<Vector2> Places { get; }

    /// <summary>Finds the place for the ring that is nearest to where it lies over its terrain.</summary>
    /// <param name="area">Where cards may lie.</param>
    /// <param name="kept">What no card may cover while there is another place.</param>
    public Vector2 Settle(Vector2 terrain, Box area, IReadOnlyList<Box> kept)
    {
        var (low, high) = (area.Min + _card / 2 - Places.Aggregate(Vector2.Min), area.Max - _card / 2 - Places.Aggregate(Vector2.Max));
        var wished = Vector2.Max(low, Vector2.Min(high, terrain + new Vector2(0, Lift)));
        var (found, least) = (wished, float.PositiveInfinity);
        for (var x = wished.X - MathF.Floor((wished.X - low.X) / Step) * Step; x <= high.X; x += Step)
        {
            for (var y = wished.Y - MathF.Floor((wished.Y - low.Y) / Step) * Step; y <= high.Y; y += Step)
            {
                var place = new Vector2(x, y);
                var distance = Vector2.DistanceSquared(place, wished);
                if (distance < least && !Covers(place, kept))
                    (found, least) = (place, distance);
            }
        }
        return found;
    }

    private bool Covers(Vector2 middle, IReadOnlyList<Box> kept)
    {
        foreach (var place in Places)
        {
            var card = new Box(middle + place - _card / 2, middle + place + _card / 2);
            foreach (var box in kept)
            {
                if (card.Overlaps(box))
                    return true;
            }
        }
        return false;
    }
}
