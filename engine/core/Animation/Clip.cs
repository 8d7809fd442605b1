using System.Numerics;
using Engine.Content;
using Engine.Graphics;

namespace Engine.Animation;

/// <summary>A keyframe animation: how parts of an object move away from their pose of rest, and which sprites they show.</summary>
public sealed class Clip : DataAsset
{
    /// <summary>The seconds that it takes.</summary>
    [AuthoredRange(0.001, 3600)]
    public required float Length { get; init; }

    public Track[] Tracks { get; init; } = [];

    public SpriteTrack[] Sprites { get; init; } = [];

    public override IEnumerable<DataAsset> Dependencies => Sprites.SelectMany(static track => track.Sprites);

    public override IEnumerable<(string Key, string Problem)> FindMistakes()
    {
        foreach (var track in Tracks)
        {
            if (!InOrder(track.Keys.Select(key => key.X)))
                yield return ("tracks", $"the keys of '{track.Part}' must be there and in the order of time.");
        }
        foreach (var track in Sprites)
        {
            if (!InOrder(track.Times) || track.Times.Length != track.Sprites.Length)
                yield return ("sprites", $"'{track.Part}' needs a time for each sprite, in their order.");
        }
    }

    /// <summary>The names of the parts that it moves or paints, each with its key.</summary>
    internal IEnumerable<(string Key, string Part)> ListParts() =>
        Tracks.Select(static (track, i) => ($"tracks[{i}].part", track.Part)).Concat(Sprites.Select(static (track, i) => ($"sprites[{i}].part", track.Part)));

    private static bool InOrder(IEnumerable<float> times) => times.Any() && times.SequenceEqual(times.Order());
}

/// <summary>What a track changes, seen from the pose of rest.</summary>
public enum TrackKind
{
    X,
    Y,
    /// <summary>Degrees against the clock.</summary>
    Turn,
    ScaleX,
    ScaleY,
    Alpha,
    /// <summary>Whether the part is active: from 0.5 on it is.</summary>
    Shown,
}

/// <summary>How a track leads from one key to the next.</summary>
public enum TrackCurve
{
    Smooth,
    Linear,
    Step,
}

/// <summary>One value of one part over time.</summary>
public sealed class Track
{
    /// <summary>The name of an object below the animated one; empty for itself.</summary>
    public string Part { get; init; } = "";

    [Authored]
    public TrackKind Kind { get; init; }

    public TrackCurve Curve { get; init; }

    /// <summary>Seconds and values: moves and turns are added to the pose of rest, all else is multiplied with it.</summary>
    [Authored]
    public Vector2[] Keys { get; init; } = [];

    public float At(float time)
    {
        var next = 0;
        while (next < Keys.Length && Keys[next].X <= time)
            next++;
        if (next == 0 || next == Keys.Length || Curve == TrackCurve.Step)
            return Keys[Math.Max(next - 1, 0)].Y;
        var (from, to) = (Keys[next - 1], Keys[next]);
        var fraction = (time - from.X) / (to.X - from.X);
        return float.Lerp(from.Y, to.Y, Curve == TrackCurve.Smooth ? fraction * fraction * (3 - 2 * fraction) : fraction);
    }
}

/// <summary>The sprites of one part, each from its second on.</summary>
public sealed class SpriteTrack
{
    /// <summary>The name of an object below the animated one; empty for itself.</summary>
    public string Part { get; init; } = "";

    [Authored]
    public float[] Times { get; init; } = [];

    [Authored]
    public Sprite[] Sprites { get; init; } = [];

    public Sprite At(float time)
    {
        var frame = Sprites.Length - 1;
        while (frame > 0 && Times[frame] > time)
            frame--;
        return Sprites[frame];
    }
}
