using Engine.Graphics;

namespace Engine.Animation;

/// <summary>Makes clips of the frames that figures were drawn in.</summary>
internal static class FrameClips
{
    /// <summary>A clip such as "archer_home_walk_022" for each side and direction in which an atlas holds a movement.</summary>
    public static IEnumerable<Clip> Make(SpriteAtlas atlas)
    {
        foreach (var sprite in atlas.Sprites)
        {
            // Each clip is found by its first frame: figure, side, movement, direction and number.
            if (sprite.Name.Split('_') is not [var figure, _, var movement, _, "0"] || !atlas.Timings.TryGetValue($"{figure}_{movement}", out var times))
                continue;
            var name = sprite.Name[..^2];
            yield return new Clip
            {
                Name = name,
                Length = times[0],
                Sprites = [new SpriteTrack { Times = times[1..], Sprites = [.. Enumerable.Range(0, times.Length - 1).Select(frame => atlas[$"{name}_{frame}"])] }],
            };
        }
    }
}
