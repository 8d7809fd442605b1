using Taloran.Shared.Protos;
using Taloran.Shared.Rules;

namespace Taloran.Backend.Accounts;

public sealed partial class Account
{
    private const int CollectorSoft = 100_000;
    private const int CollectorHard = 10_000;
    private const int CollectorCopies = 50;

    /// <summary>Gives a new player what others need weeks for, and every deal that some day brings.</summary>
    /// <param name="chest">The kind of the chests that wait to be opened, or null for all that battles bring.</param>
    public void Collect(int arena, string? chest)
    {
        // Stores show no deals on somebody's first day, and on the fifth a league season has ended.
        Player.CreatedAt -= 2 * DaySeconds;
        Player.Score = Stats.MaxScore = _economy.Config.PlayerConfig.GetArenaData(arena)?.MinScore ?? throw Refusal.NotFound("no such arena");
        Earn(Currency.Soft, CollectorSoft);
        Earn(Currency.Hard, CollectorHard);
        foreach (var card in _economy.GetCards(arena))
            AddCard(card, CollectorCopies);

        State.Chests.Clear();
        foreach (var type in chest == null ? _economy.ChestsFromBattles : Enumerable.Repeat(chest, _economy.Config.ChestConfig.MatchChestSlotsData.Slots))
        {
            // Some chests are only found in the first arena.
            if ((_chests.Add(ChestCategories.Match, type, arena) ?? _chests.Add(ChestCategories.Match, type, 1)) is { } won)
                won.UnlocksAt = _now;
        }
        OfferArenaPack();
        var bundles = ReadBundles();
        bundles.Add(new OfferBundle { Label = "daily.deal", Expiration = _now + DaySeconds, Offers = { _economy.Deals } });
        KeepBundles(bundles);
    }
}
