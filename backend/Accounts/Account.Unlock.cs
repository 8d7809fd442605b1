using Engine.Content;
using Taloran.Shared.Protos;
using Taloran.Shared.Rules;

namespace Taloran.Backend.Accounts;

public sealed partial class Account
{
    private const int UnlockedPlayerSoft = 100_000;
    private const int UnlockedPlayerHard = 10_000;
    private const int UnlockedPlayerCopies = 50;

    /// <summary>Gives a new player coins, gems, chests and all cards up to an arena. The store also offers all deals at the same time.</summary>
    /// <param name="number">The number of the arena that the player has reached, or null for the last one.</param>
    /// <param name="chest">The type of the chests that can be opened, or null for all types that can be won in battle.</param>
    public void UnlockEverything(int? number, string? chest)
    {
        var arenas = _economy.Config.PlayerConfig;
        var arena = number ?? arenas.NumberOfArenas;
        // Makes the account two days old: the store has no deals on the first day, and an older account could already have a league prize.
        Player.CreatedAt -= 2 * DaySeconds;
        Player.Name = "Collector";
        Player.Score = Stats.MaxScore = arenas.GetArenaData(arena)?.MinScore
            ?? throw new ContentException($"metagame/reward.json: there is no arena {arena} yet.");
        Earn(Currencies.Soft, UnlockedPlayerSoft);
        Earn(Currencies.Hard, UnlockedPlayerHard);
        foreach (var card in _economy.GetCards(arena))
            AddCard(card, UnlockedPlayerCopies);

        // Makes room for the new chests.
        foreach (var removed in State.Chests.Where(static wonChest => wonChest.Category == ChestCategories.Match).ToList())
            State.Chests.Remove(removed);
        foreach (var type in chest == null ? _economy.BattleChestTypes : Enumerable.Repeat(chest, _economy.Config.ChestConfig.MatchChestSlotsData.Slots))
        {
            // Some chest types exist only in the first arena.
            if ((_chests.Add(ChestCategories.Match, type, arena) ?? _chests.Add(ChestCategories.Match, type, 1)) is { } wonChest)
                wonChest.UnlocksAt = _now;
        }
        if (State.Chests.All(static wonChest => wonChest.Category != ChestCategories.Match))
            throw new ContentException($"metagame/reward.json: the last arena has no chest '{chest}' yet.");
        OfferArenaPack();
        var bundles = ReadBundles();
        bundles.Add(new OfferBundle { Label = "daily.deal", Expiration = _now + DaySeconds, Offers = { _economy.Deals } });
        SaveBundles(bundles);
    }
}
