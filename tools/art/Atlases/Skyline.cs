using SkiaSharp;

namespace Taloran.Art.Atlases;

/// <summary>Skyline bin packing: places rectangles on one page, each as low as the ones before it allow.</summary>
public sealed class Skyline(int width, int height)
{
    private readonly int[] _heights = new int[width];

    /// <summary>The part of the page in use.</summary>
    public SKSizeI Used { get; private set; }

    public bool TryPlace(SKSizeI size, out SKPointI place)
    {
        place = default;
        var best = int.MaxValue;
        for (var x = 0; x + size.Width <= width;)
        {
            var (y, highest) = Highest(x, size.Width);
            if (y + size.Height <= height && y < best)
                (best, place) = (y, new SKPointI(x, y));
            // Whatever starts before the highest column would rest on it too.
            x = y < best ? x + 1 : highest + 1;
        }

        if (best == int.MaxValue)
            return false;
        Take(place, size);
        return true;
    }

    /// <summary>Fills a place that is known, and all below it.</summary>
    public void Take(SKPointI place, SKSizeI size)
    {
        for (var x = place.X; x < Math.Min(place.X + size.Width, width); x++)
            _heights[x] = Math.Max(_heights[x], place.Y + size.Height);
        Used = new SKSizeI(Math.Max(Used.Width, place.X + size.Width), Math.Max(Used.Height, place.Y + size.Height));
    }

    private (int Height, int Column) Highest(int x, int length)
    {
        var (highest, column) = (0, x);
        for (var i = x; i < x + length; i++)
            if (_heights[i] >= highest)
                (highest, column) = (_heights[i], i);
        return (highest, column);
    }
}
