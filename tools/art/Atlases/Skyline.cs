using SkiaSharp;

namespace Taloran.Art.Atlases;

/// <summary>Places rectangles on one page, each as low as the ones before it allow.</summary>
public sealed class Skyline(int size)
{
    private readonly int[] _heights = new int[size];

    /// <summary>The part of the page in use.</summary>
    public SKSizeI Used { get; private set; }

    public bool TryPlace(int width, int height, out SKPointI place)
    {
        place = default;
        var best = int.MaxValue;
        for (var x = 0; x + width <= size;)
        {
            var (y, highest) = Highest(x, width);
            if (y + height <= size && y < best)
                (best, place) = (y, new SKPointI(x, y));
            // Whatever starts before the highest column would rest on it too.
            x = y < best ? x + 1 : highest + 1;
        }

        if (best == int.MaxValue)
            return false;
        _heights.AsSpan(place.X, width).Fill(best + height);
        Used = new SKSizeI(Math.Max(Used.Width, place.X + width), Math.Max(Used.Height, best + height));
        return true;
    }

    private (int Height, int Column) Highest(int x, int width)
    {
        var (height, column) = (0, x);
        for (var i = x; i < x + width; i++)
            if (_heights[i] >= height)
                (height, column) = (_heights[i], i);
        return (height, column);
    }
}
