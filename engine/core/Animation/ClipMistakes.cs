using Engine.Content;

namespace Engine.Animation;

/// <summary>Validates clips beside the templates that play them.</summary>
internal static class ClipMistakes
{
    /// <summary>Finds clips that move a part which their object does not have.</summary>
    public static IEnumerable<ContentException> Find(IEnumerable<Template> templates) =>
        from template in templates
        from player in template.Objects
        where player.Components.Any(static component => component.Type.Type == typeof(Skeleton) || component.Type.Type == typeof(Animator))
        let parts = template.FindBelow(player).Select(static part => part.Name).ToArray()
        from clip in player.Components.SelectMany(static component => component.Constants).SelectMany(static constant => ListClips(constant.Value))
        from track in clip.ListParts()
        where track.Part.Length > 0 && !parts.Contains(track.Part)
        select clip.Refuse(track.Key, Describe(template.Name, track.Part, parts));

    /// <summary>What to say of a part that an object lacks.</summary>
    public static string Describe(string owner, string part, IEnumerable<string> known) => $"'{owner}' has no part '{part}' to move{Spelling.Guess(part, known)}";

    private static IEnumerable<Clip> ListClips(object? value) => value switch
    {
        Clip clip => [clip],
        StateMachine machine => machine.States.SelectMany(static state => state.Clips).Select(static directed => directed.Clip),
        _ => [],
    };
}
