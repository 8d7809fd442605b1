using Engine.Content;

namespace Engine.Animation;

/// <summary>Finds clips with tracks for parts that the animated object does not have.</summary>
internal sealed class ClipMistakes(IEnumerable<Template> templates)
{
    private readonly AnimatedObject[] _animatedObjects = [..
        from template in templates
        from animated in template.Objects
        where animated.Components.Any(static component => component.Type.Type == typeof(Skeleton) || component.Type.Type == typeof(Animator))
        select new AnimatedObject(
            $"'{template.Name}'",
            [.. animated.Components.SelectMany(static component => component.Constants).SelectMany(static constant => ListClips(constant.Value))],
            [.. template.GetDescendants(animated).Select(static part => part.Name)])];

    /// <summary>Returns the errors in clips that are assigned to an animated object in a template.</summary>
    public IEnumerable<ContentException> FindInTemplates() => _animatedObjects.SelectMany(Find);

    /// <summary>
    /// Returns the errors in clips that no template assigns to an animated object, such as those of chests. Any object may play these
    /// clips, so it is enough if one of the animated objects has the part.
    /// </summary>
    public IEnumerable<ContentException> FindInOtherClips(IEnumerable<Clip> clips) => Find(new AnimatedObject(
        "any template",
        [.. clips.Except(_animatedObjects.SelectMany(static animated => animated.Clips))],
        [.. _animatedObjects.SelectMany(static animated => animated.Parts)]));

    public static string DescribeMissingPart(string owner, string part, IEnumerable<string> known) =>
        $"there is no part '{part}' in {owner} to move{Spelling.Suggest(part, known)}";

    private static IEnumerable<ContentException> Find(AnimatedObject animated) =>
        from clip in animated.Clips
        from track in clip.ListParts()
        where track.Part.Length > 0 && !animated.Parts.Contains(track.Part)
        select clip.CreateError(track.Key, DescribeMissingPart(animated.Owner, track.Part, animated.Parts));

    private static IEnumerable<Clip> ListClips(object? value) => value switch
    {
        Clip clip => [clip],
        StateMachine machine => machine.States.SelectMany(static state => state.Clips).Select(static directed => directed.Clip),
        _ => [],
    };

    private sealed record AnimatedObject(string Owner, HashSet<Clip> Clips, HashSet<string> Parts);
}
