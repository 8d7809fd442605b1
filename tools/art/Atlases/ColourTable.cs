using System.Numerics;

namespace Taloran.Art.Atlases;

/// <summary>Colour quantisation: finds up to 256 colours that represent an image well.</summary>
public sealed class ColourTable
{
    public const int Size = 256;

    private readonly Dictionary<uint, byte> _indices = [];

    public ColourTable(ReadOnlySpan<uint> pixels)
    {
        var counts = new Dictionary<uint, int>();
        foreach (var pixel in pixels)
            System.Runtime.InteropServices.CollectionsMarshal.GetValueRefOrAddDefault(counts, pixel, out _)++;
        // The square root gives rare colours more weight. They are mostly at edges, where the eye notices errors.
        var colours = counts.Select(c => new Entry(c.Key, ToVector(c.Key), MathF.Sqrt(c.Value))).OrderBy(e => e.Colour).ToArray();
        var centres = Split(colours);
        for (var round = 0; round < 4; round++)
            centres = MoveCentres(colours, centres);

        var nearest = new byte[colours.Length];
        Parallel.For(0, colours.Length, Parallelism.Options, i => nearest[i] = (byte)Nearest(centres, colours[i].Vector));
        for (var i = 0; i < colours.Length; i++)
            _indices.Add(colours[i].Colour, nearest[i]);
        Colours = [.. centres.Select(ToColour)];
    }

    /// <summary>Red is in the lowest byte of each colour, followed by green, blue and opacity.</summary>
    public uint[] Colours { get; }

    public byte IndexOf(uint pixel) => _indices[pixel];

    private static Vector4 ToVector(uint colour) => new(colour & 255, colour >> 8 & 255, colour >> 16 & 255, colour >> 24);

    private static uint ToColour(Vector4 v) =>
        (uint)MathF.Round(v.X) | (uint)MathF.Round(v.Y) << 8 | (uint)MathF.Round(v.Z) << 16 | (uint)MathF.Round(v.W) << 24;

    /// <summary>Median cut: splits the group of colours with the greatest variance until there are enough groups.</summary>
    private static Vector4[] Split(Entry[] colours)
    {
        var groups = new PriorityQueue<ArraySegment<Entry>, float>();
        Add(colours);
        while (groups.Count < Math.Min(Size, colours.Length))
        {
            var group = groups.Dequeue();
            var (axis, _) = FindWidestAxis(group);
            group.AsSpan().Sort((a, b) => a.Vector[axis].CompareTo(b.Vector[axis]));
            var (half, sum, cut) = (group.Sum(e => e.Weight) / 2, 0f, 0);
            while (cut < group.Count - 1 && (sum += group[cut].Weight) < half)
                cut++;
            cut = Math.Max(1, cut);
            Add(group[..cut]);
            Add(group[cut..]);
        }

        return [.. groups.UnorderedItems.Select(g => Mean(g.Element))];

        void Add(ArraySegment<Entry> group) => groups.Enqueue(group, group.Count == 1 ? 0 : -FindWidestAxis(group).Variance);
    }

    private static Vector4 Mean(ArraySegment<Entry> group) => group.Aggregate(Vector4.Zero, (sum, e) => sum + e.Vector * e.Weight) / group.Sum(e => e.Weight);

    private static (int Axis, float Variance) FindWidestAxis(ArraySegment<Entry> group)
    {
        var mean = Mean(group);
        var variance = group.Aggregate(Vector4.Zero, (sum, e) => sum + (e.Vector - mean) * (e.Vector - mean) * e.Weight);
        var axis = Enumerable.Range(0, 4).MaxBy(i => variance[i]);
        return (axis, variance[axis]);
    }

    /// <summary>One step of k-means: moves each centre to the average of the colours that are nearest to it.</summary>
    private static Vector4[] MoveCentres(Entry[] colours, Vector4[] centres)
    {
        var owners = new int[colours.Length];
        Parallel.For(0, colours.Length, Parallelism.Options, i => owners[i] = Nearest(centres, colours[i].Vector));
        var (sums, weights) = (new Vector4[centres.Length], new float[centres.Length]);
        for (var i = 0; i < colours.Length; i++)
        {
            sums[owners[i]] += colours[i].Vector * colours[i].Weight;
            weights[owners[i]] += colours[i].Weight;
        }

        return [.. centres.Select((c, i) => weights[i] == 0 ? c : sums[i] / weights[i])];
    }

    private static int Nearest(Vector4[] centres, Vector4 colour)
    {
        var (best, distance) = (0, float.MaxValue);
        for (var i = 0; i < centres.Length; i++)
        {
            var next = Vector4.DistanceSquared(centres[i], colour);
            if (next < distance)
                (best, distance) = (i, next);
        }

        return best;
    }

    private readonly record struct Entry(uint Colour, Vector4 Vector, float Weight);
}
