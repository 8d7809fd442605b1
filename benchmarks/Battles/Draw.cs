using Taloran.Shared.Game.Data;

namespace Taloran.Benchmarks.Battles;

/// <summary>Where and with which decks a battle is fought; any long row of seeds brings all combinations equally often.</summary>
/// <param name="Map">The key of the field.</param>
internal readonly record struct Draw(string Map, int HomeDeck, int VisitorDeck)
{
    /// <param name="game">Has the fields.</param>
    /// <param name="seed">The seed of the battle.</param>
    /// <param name="field">The field to stay on; all that players meet when there is none.</param>
    public static Draw Of(GameData game, int seed, string? field = null)
    {
        string[] fields = field == null ? [.. game.MapDataset.UntilArena(int.MaxValue).Select(static map => map.Key)] : [field];
        var (round, place) = Math.DivRem(seed, fields.Length);
        var (others, deck) = Math.DivRem(round + place, ComputerPlayer.DeckCount);
        return new Draw(fields[place], deck, others % ComputerPlayer.DeckCount);
    }
}
