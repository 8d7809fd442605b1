using Taloran.Client.Metagame.Cache;

namespace Taloran.Benchmarks.Career;

/// <summary>Tells what a device believes its player has, to compare it with what the servers say.</summary>
internal static class AccountSummary
{
    // What comes by itself with the time is left out: it may come a moment later here than there.
    public static string[] Describe(CacheCollection caches)
    {
        var player = caches.PlayerCache;
        return
        [
            $"soft {player.Soft} hard {player.Hard} score {player.Score} experience {player.Experience} victories {player.Victories} of {player.GamesPlayed}",
            $"cards {string.Join(' ', caches.CollectionCache.Collection.Select(static card => $"{card.CardId}:{card.Level}:{card.Amount}"))}",
            $"deck {string.Join(' ', caches.CollectionCache.Deck.Select(static slot => $"{slot.SlotId}:{slot.Card.CardId}"))}",
            $"chests {string.Join(' ', caches.ChestCache.MatchChests.Select(static slot => $"{slot.SlotId}:{slot.ChestId}:{slot.Arena}").Order(StringComparer.Ordinal))}",
            $"piggy bank {caches.PiggyBankCache.PiggyBank!.Level}",
        ];
    }
}
