using Engine.Content;
using Engine.Graphics;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Data;

/// <summary>The marshal's tips for players.</summary>
public sealed class TipDataset(IEnumerable<string> tips) : Dataset<int, string>(tips, CreateKeySelector())
{
    private static Func<string, int> CreateKeySelector()
    {
        var indexes = new Dictionary<string, int>();
        return tip => indexes.TryGetValue(tip, out var index) ? index : indexes[tip] = indexes.Count;
    }
}

/// <summary>A group of tips.</summary>
public sealed class TipData : DataAsset
{
    [AuthoredText, AuthoredMarkup]
    public required string[] Texts { get; init; }
}
