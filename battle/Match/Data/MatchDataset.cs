using System.Collections;
using Engine.Content;

namespace Taloran.Shared.Game.Data;

/// <summary>All types of match.</summary>
public sealed class MatchDataset : DataAsset, IEnumerable<MatchData>
{
    private Keys? _keys;

    /// <summary>A practice battle against a bot.</summary>
    public MatchData PracticeMatch { get; init; } = null!;

    /// <summary>A battle against a bot that takes the place of another player.</summary>
    public MatchData SingleMatch { get; init; } = null!;

    /// <summary>A battle between two players.</summary>
    public MatchData MultiplayerMatch { get; init; } = null!;

    /// <summary>The tutorial battles, in order.</summary>
    public TutorialMatchData[] TutorialMatches { get; init; } = [];

    /// <summary>All types of match by key.</summary>
    public IReadOnlyDictionary<string, MatchData> Map => (_keys ??= new Keys(this)).Map;

    /// <summary>Returns the type of match with the given key, or null.</summary>
    public MatchData? Find(string key) => (_keys ??= new Keys(this)).Find(key);

    public IEnumerator<MatchData> GetEnumerator() =>
        ((IEnumerable<MatchData>)[PracticeMatch, SingleMatch, MultiplayerMatch, .. TutorialMatches]).GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    private sealed class Keys(MatchDataset matches) : Dataset<string, MatchData>(matches, static match => match.Key);
}
