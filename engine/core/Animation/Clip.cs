using System.Numerics;
using Engine.Content;
using Engine.Graphics;

namespace Engine.Animation;

/// <summary>A keyframe animation. It moves parts of an object relative to their rest pose and changes their sprites.</summary>
public sealed class Clip : DataAsset
{
    /// <summary>The length in seconds.</summary>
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
                yield return ("tracks", $"'{track.Part}' needs at least one key, and its keys must be in order of time.");
        }
        foreach (var track in Sprites)
        {
            if (!InOrder(track.Times) || track.Times.Length != track.Sprites.Length)
                yield return ("sprites", $"'{track.Part}' needs one time for each sprite, in ascending order.");
        }
    }

    /// <summary>Returns the names of the animated parts, each with its key in the file.</summary>
    internal IEnumerable<(string Key, string Part)> ListParts() =>
        Tracks.Select(static (track, i) => ($"tracks[{i}].part", track.Part)).Concat(Sprites.Select(static (track, i) => ($"sprites[{i}].part", track.Part)));

    private static bool InOrder(IEnumerable<float> times) => times.Any() && times.SequenceEqual(times.Order());
}

/// <summary>The property that a track changes. All values except <see cref="Shown"/> are relative to the rest pose.</summary>
public enum TrackKind
{
    X,
    Y,
    /// <summary>Rotation in degrees, anticlockwise.</summary>
    Turn,
    ScaleX,
    ScaleY,
    Alpha,
    /// <summary>Activates the part if the value is at least 0.5, and deactivates it otherwise.</summary>
    Shown,
}

/// <summary>How a track interpolates between its keys.</summary>
public enum TrackCurve
{
    Smooth,
    Linear,
    Step,
}

/// <summary>One property of one part over time.</summary>
public sealed class Track
{
    /// <summary>The name of a descendant of the animated object, or empty for the animated object itself.</summary>
    public string Part { get; init; } = "";

    [Authored]
    public TrackKind Kind { get; init; }

    public TrackCurve Curve { get; init; }

    /// <summary>Pairs of a time in seconds and a value. Positions and rotations are added to the rest pose; scale and opacity are multiplied by it.</summary>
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

/// <summary>The sprites of one part, each with the time in seconds at which it appears.</summary>
public sealed class SpriteTrack
{
    /// <summary>The name of a descendant of the animated object, or empty for the animated object itself.</summary>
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
