using Taloran.Shared.Game.Data;

namespace Taloran.Benchmarks.Battles;

/// <summary>The map and the decks of a battle. Over many consecutive seeds, all combinations are equally frequent.</summary>
/// <param name="Map">The key of the map.</param>
internal readonly record struct BattleSetup(string Map, int HomeDeck, int VisitorDeck)
{
    /// <param name="map">The map to use, or null to choose one by the seed.</param>
    public static BattleSetup FromSeed(GameData game, int seed, string? map = null)
    {
        string[] maps = map == null ? [.. game.MapDataset.UntilArena(int.MaxValue).Select(static map => map.Key)] : [map];
        var (round, index) = Math.DivRem(seed, maps.Length);
        var (others, deck) = Math.DivRem(round + index, ComputerPlayer.DeckCount);
        return new BattleSetup(maps[index], deck, others % ComputerPlayer.DeckCount);
    }
}
