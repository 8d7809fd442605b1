using Engine.Content;
using Engine.Graphics;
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
    [AuthoredText, AuthoredMarkup]
    public required string[] Texts { get; init; }
}
