using Engine.Content;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Data;

/// <summary>What the marshal tells players while they wait.</summary>
public sealed class TipDataset(IEnumerable<string> tips) : Dataset<int, string>(tips, CreateKeys())
{
    private static Func<string, int> CreateKeys()
    {
        var known = new Dictionary<string, int>();
        return tip => known.TryGetValue(tip, out var place) ? place : known[tip] = known.Count;
    }
}

/// <summary>Tips that belong together.</summary>
public sealed class TipData : DataAsset
{
    public required string[] Texts { get; init; }

    public override IEnumerable<(string Key, string Problem)> FindMistakes() =>
        Texts.Index().Where(static text => string.IsNullOrWhiteSpace(text.Item)).Select(static text => ($"texts[{text.Index}]", "is empty."));
}
