using System.Collections;
using Engine.Content;

namespace Taloran.Shared.Game.Data;

/// <summary>The kinds of match that the game plays.</summary>
public sealed class MatchDataset : DataAsset, IEnumerable<MatchData>
{
    private Keys? _keys;

    /// <summary>Against a bot of the player's choice.</summary>
    public MatchData PracticeMatch { get; init; } = null!;

    /// <summary>Against a bot that stands in for an opponent.</summary>
    public MatchData SingleMatch { get; init; } = null!;

    /// <summary>Between two players.</summary>
    public MatchData MultiplayerMatch { get; init; } = null!;

    /// <summary>The battles that teach the game, in their order.</summary>
    public TutorialMatchData[] TutorialMatches { get; init; } = [];

    /// <summary>The matches by key.</summary>
    public IReadOnlyDictionary<string, MatchData> Map => (_keys ??= new Keys(this)).Map;

    /// <summary>The match with a key, or null.</summary>
    public MatchData? Find(string key) => (_keys ??= new Keys(this)).Find(key);

    public IEnumerator<MatchData> GetEnumerator() =>
        ((IEnumerable<MatchData>)[PracticeMatch, SingleMatch, MultiplayerMatch, .. TutorialMatches]).GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    private sealed class Keys(MatchDataset matches) : Dataset<string, MatchData>(matches, static match => match.Key);
}
