using Taloran.Shared.Game.Data;

namespace Taloran.Benchmarks.Battles;

/// <summary>Where and with which decks a battle is fought; any long row of seeds brings all combinations equally often.</summary>
/// <param name="Map">The key of the field.</param>
internal readonly record struct BattleSetup(string Map, int HomeDeck, int VisitorDeck)
{
    /// <param name="game">Has the fields.</param>
    /// <param name="seed">The seed of the battle.</param>
    /// <param name="map">The field to stay on; all that players meet when there is none.</param>
    public static BattleSetup FromSeed(GameData game, int seed, string? map = null)
    {
        string[] maps = map == null ? [.. game.MapDataset.UntilArena(int.MaxValue).Select(static map => map.Key)] : [map];
        var (round, index) = Math.DivRem(seed, maps.Length);
        var (others, deck) = Math.DivRem(round + index, ComputerPlayer.DeckCount);
        return new BattleSetup(maps[index], deck, others % ComputerPlayer.DeckCount);
    }
}
