using Engine.Graphics;

namespace Engine.Animation;

/// <summary>Sprite animation: creates clips from numbered frames.</summary>
internal static class FrameClips
{
    /// <summary>
    /// Creates a clip such as "archer_home_walk_022" for each movement, team and direction. Shadows have separate clips with the same
    /// timings.
    /// </summary>
    public static IEnumerable<Clip> Create(IReadOnlyCollection<SpriteAtlas> atlases)
    {
        var timings = atlases.SelectMany(a => a.Timings).ToDictionary();
        foreach (var (atlas, sprite) in atlases.SelectMany(a => a.Sprites.Select(s => (a, s))))
        {
            // Each clip is found by its first frame. The name of a frame consists of figure, team (or "shadow"), movement, direction and number.
            if (!IsFirst(sprite.Name, atlas)
                || sprite.Name.Split('_') is not [.. var figure, _, var movement, _, _]
                || !timings.TryGetValue($"{string.Join('_', figure)}_{movement}", out var times))
                continue;
            var name = sprite.Name[..^2];
            yield return new Clip
            {
                Name = name,
                Length = times[0],
                Sprites =
                [
                    new SpriteTrack { Times = times[1..], Sprites = [.. Enumerable.Range(0, times.Length - 1).Select(frame => atlas[$"{name}_{frame}"])] },
                ],
            };
        }
    }

    /// <summary>
    /// Whether a frame is the first of its clip. Frame 1 also counts as the first if frame 0 is missing so that the missing frame
    /// causes an error.
    /// </summary>
    private static bool IsFirst(string name, SpriteAtlas atlas) =>
        name.EndsWith("_0", StringComparison.Ordinal) || (name.EndsWith("_1", StringComparison.Ordinal) && !atlas.Has(name[..^1] + "0"));
}
