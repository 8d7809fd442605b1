using System.Globalization;
using Engine.Graphics;

namespace Engine.Animation;

/// <summary>Sprite animation: makes clips of the frames that figures were drawn in.</summary>
internal static class FrameClips
{
    /// <summary>
    /// A clip such as "archer_home_walk_022" for each side and direction in which a movement was drawn. Its shadow has one
    /// of its own, which may lie in another atlas than the figure with its times.
    /// </summary>
    public static IEnumerable<Clip> Make(IReadOnlyCollection<SpriteAtlas> atlases)
    {
        var timings = atlases.SelectMany(a => a.Timings).ToDictionary();
        foreach (var (atlas, sprite) in atlases.SelectMany(a => a.Sprites.Select(s => (a, s))))
        {
            var end = sprite.Name.LastIndexOf('_');
            if (end < 0 || !int.TryParse(sprite.Name.AsSpan(end + 1), CultureInfo.InvariantCulture, out var number))
                continue;
            // Each clip is made once, for its first frame or where that is missing: figure, side, movement and direction.
            var name = sprite.Name[..end];
            if ((number > 0 && atlas.Has($"{name}_0")) || name.Split('_') is not [.. var figure, _, var movement, _] || !timings.TryGetValue($"{string.Join('_', figure)}_{movement}", out var times))
                continue;
            yield return new Clip
            {
                Name = name,
                Length = times[0],
                Sprites = [new SpriteTrack { Times = times[1..], Sprites = [.. Enumerable.Range(0, times.Length - 1).Select(frame => atlas[$"{name}_{frame}"])] }],
            };
        }
    }
}
