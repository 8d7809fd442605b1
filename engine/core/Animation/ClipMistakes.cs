using Engine.Content;

namespace Engine.Animation;

/// <summary>Validates clips beside the templates that play them: finds those that move a part which is not there.</summary>
internal sealed class ClipMistakes(IEnumerable<Template> templates)
{
    private readonly Player[] _players = [..
        from template in templates
        from player in template.Objects
        where player.Components.Any(static component => component.Type.Type == typeof(Skeleton) || component.Type.Type == typeof(Animator))
        select new Player(
            $"'{template.Name}'",
            [.. player.Components.SelectMany(static component => component.Constants).SelectMany(static constant => ListClips(constant.Value))],
            [.. template.FindBelow(player).Select(static part => part.Name)])];

    /// <summary>What is wrong with clips that templates play themselves.</summary>
    public IEnumerable<ContentException> FindPlayed() => _players.SelectMany(Find);

    /// <summary>What is wrong with all others, such as those of chests: the program decides who plays them, if anybody does.</summary>
    public IEnumerable<ContentException> FindOthers(IEnumerable<Clip> clips) =>
        Find(new Player("any template", [.. clips.Except(_players.SelectMany(static player => player.Clips))], [.. _players.SelectMany(static player => player.Parts)]));

    /// <summary>What to say of a part that somebody lacks.</summary>
    public static string Describe(string owner, string part, IEnumerable<string> known) => $"there is no part '{part}' in {owner} to move{Spelling.Guess(part, known)}";

    private static IEnumerable<ContentException> Find(Player player) =>
        from clip in player.Clips
        from track in clip.ListParts()
        where track.Part.Length > 0 && !player.Parts.Contains(track.Part)
        select clip.Refuse(track.Key, Describe(player.Owner, track.Part, player.Parts));

    private static IEnumerable<Clip> ListClips(object? value) => value switch
    {
        Clip clip => [clip],
        StateMachine machine => machine.States.SelectMany(static state => state.Clips).Select(static directed => directed.Clip),
        _ => [],
    };

    private sealed record Player(string Owner, HashSet<Clip> Clips, HashSet<string> Parts);
}
