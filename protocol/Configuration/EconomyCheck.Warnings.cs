using Engine.Content;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Metagame.Config;

// Finds content that is incomplete, although the game can run with it.
public sealed partial class EconomyCheck
{
    /// <summary>The types of chests that players can get more than once.</summary>
    public IEnumerable<string?> RegularChests
    {
        get
        {
            var sold = _store.Value.Direct.Values.SelectMany(static order => order.Items)
                .Concat(_store.Value.Iap.Values.SelectMany(static goods => goods))
                .Concat(Offers.SelectMany(static offer => offer.Offer.Items));
            return _match.Value.Chests.Where(static chest => chest.Value > 0).Select(static chest => chest.Key)
                .Concat(TimedChests).Concat(_prizes).Concat(sold.Select(static goods => goods.Chest?.Type));
        }
    }

    private IEnumerable<string?> TutorialChests => _game.MatchDataset.TutorialMatches.Select(static match => match.Reward.ChestType);

    /// <summary>
    /// Returns messages about cards and chests that players can never get, and about chests that are missing from piggy_bank.json.
    /// </summary>
    public IEnumerable<string> FindWarnings() => FindCardWarnings().Concat(FindChestWarnings().Select(static gap => gap.Message));

    private IEnumerable<string> FindCardWarnings()
    {
        var arenas = _reward.Value.Arenas;
        foreach (var card in _game.CardDataset.Where(IsFoundInChests))
        {
            var i = Array.FindIndex(arenas, arena => arena.Unlocks.Contains(card));
            if (i < 0)
                yield return $"metagame/reward.json: no arena 'unlocks' the card '{card}'; players can't get it.";
            // Chests are filled up with common cards, so these need no probability.
            else if (card.CardRarity != CardRarity.Common
                && !arenas.Skip(i).SelectMany(static arena => arena.Chests.Values).Any(chest => chest.Rarity[(int)card.CardRarity] > 0))
                yield return _reward.CreateError(
                    $"arenas[{i}].unlocks[{Array.IndexOf(arenas[i].Unlocks, card)}]",
                    $"from this arena on, no chest has {card.CardRarity} cards in its 'rarity'; players can't find '{card}'.").Message;
        }
    }

    private IEnumerable<ContentException> FindChestWarnings()
    {
        var given = RegularChests.Concat(TutorialChests).ToHashSet();
        foreach (var kind in _reward.Value.Arenas[0].Chests.Keys)
        {
            if (!given.Contains(kind))
                yield return _reward.CreateError(
                    $"arenas[0].chests.{kind}", "players can neither win this chest (metagame/match.json) nor buy it (metagame/store.json).");
            if (!_piggyBank.Value.Chests.ContainsKey(kind) && !TutorialChests.Contains(kind))
                yield return _piggyBank.CreateError("chests", $"'{kind}' is missing; this chest adds nothing to the piggy bank.");
        }
    }
}
