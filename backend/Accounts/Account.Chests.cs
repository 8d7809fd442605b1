using Taloran.Shared.Game.Data;
using Taloran.Shared.Protos;
using Taloran.Shared.Rules;

namespace Taloran.Backend.Accounts;

public sealed partial class Account
{
    private int MaxPrizes => LeagueRules.GetMaxPrizes(Age);

    private int AvailablePrizes => LeagueRules.CountAvailablePrizes(Age, _record.PrizesOpened);

    private long Age => _now + ClockTolerance - Player.CreatedAt;

    /// <summary>Adds a chest. Has no effect if there is no free slot for it, or if the arena has no chest of this type.</summary>
    public void AddChest(string category, string type, int arena) => _chests.Add(category, type, arena);

    void IAccount.AddChest(string category, string type)
    {
        if (_chests.Add(category, type, Arena) == null)
            throw ApiException.Conflict($"no chest {type} in this arena");
    }

    /// <summary>Starts unlocking a chest if necessary, and returns the time from which it can be opened.</summary>
    public long UnlockChest(string category, int id)
    {
        var chest = FindChest(category, id);
        if (chest.UnlocksAt != 0)
            return chest.UnlocksAt;
        if (_chests.MustWait(id, _now + ClockTolerance))
            throw ApiException.Conflict("another chest is unlocking");
        return chest.UnlocksAt = ChestRules.GetUnlockTime(_economy.Config.ChestConfig, chest.Type, _now);
    }

    public OpenChestResponse OpenChest(string category, int id)
    {
        var chest = FindChest(category, id);
        if (!_chests.CanOpen(chest, _now + ClockTolerance))
            throw ApiException.Conflict("still locked");
        return OpenNow(chest);
    }

    /// <summary>Opens a chest early. The player pays with gems.</summary>
    /// <param name="shownPrice">
    /// The price that the player saw, or 0 if the client does not send it. Players pay at least this, even if the price has
    /// dropped by the time the request arrives.
    /// </param>
    public OpenChestResponse HurryOpenChest(string category, int id, int shownPrice = 0)
    {
        var chest = FindChest(category, id);
        if (category != ChestCategories.Match)
            throw ApiException.Conflict("only chests from battles can be opened early");
        Pay(Currencies.Hard, Math.Max(shownPrice, _economy.Config.ChestConfig.ConvertTimeToHard(_chests.GetSecondsToUnlock(chest, _now + ClockTolerance))));
        return OpenNow(chest);
    }

    /// <summary>Stores which chest the player won in a league season. Idempotent because clients may report it more than once.</summary>
    public void ClaimPrize(string type)
    {
        if (!LeagueRules.IsPrize(type))
            throw ApiException.Invalid("not a league prize");
        if (AvailablePrizes > 0)
            _record.Prize = type;
    }

    /// <summary>Opens the chest that the player won in a league season.</summary>
    /// <param name="season">The time at which the season ended, or 0 if the client does not send it.</param>
    public OpenChestResponse OpenPrize(long season = 0)
    {
        // Idempotency key: a client that did not receive the response may request the same prize again and must not get another one.
        if (AvailablePrizes <= 0 || (season != 0 && season == State.OpenedSeason))
            throw ApiException.Conflict("no season has ended since the last prize");
        var type = _record.Prize is { Length: > 0 } prize ? prize : LeagueRules.GetPrize(int.MaxValue);
        _record.Prize = "";
        _record.PrizesOpened = MaxPrizes - AvailablePrizes + 1;
        State.OpenedSeason = season;
        return Collect(_economy.RollLoot(_random, _cards, UnsupportedCards, type, Arena));
    }

    public OpenChestResponse OpenPiggyBank()
    {
        if (!_piggyBank.CanBeOpened)
            throw ApiException.Conflict("the piggy bank is not full enough");
        Pay(Currencies.Hard, _piggyBank.Level.CostInHard);
        var loot = new OpenChestResponse { Soft = _piggyBank.GetReward(Currencies.Soft), Hard = _piggyBank.GetReward(Currencies.Hard) };
        foreach (var (rarity, count) in _piggyBank.GetCards(Arena, UnsupportedCards).Index())
            loot.Cards.Add(_economy.RollCards(_random, _cards, UnsupportedCards, Arena, (CardRarity)rarity, count, 1));
        _piggyBank.LevelUp(_now);
        return Collect(loot);
    }

    void IAccount.RemoveChest(string category, int id) => _chests.Remove(category, id, _now);

    void IAccount.AddPoints(string chestType) => _piggyBank.AddPoints(chestType, _now);

    private Chest FindChest(string category, int id) =>
        _chests.Find(category, id)
        // Free chests are interchangeable. The server may have added one slightly earlier than the client, and therefore to a different slot.
        ?? State.Chests.FirstOrDefault(chest => chest.Category == category && category == ChestCategories.Free)
        ?? throw ApiException.NotFound("no such chest");

    private OpenChestResponse OpenNow(Chest chest)
    {
        var loot = _economy.RollLoot(_random, _cards, UnsupportedCards, chest.Type, chest.Arena);
        this.RemoveOpenedChest(chest.Category, chest.Id, chest.Type);
        return Collect(loot);
    }

    private OpenChestResponse Collect(OpenChestResponse loot)
    {
        var slotsBefore = State.Deck.Count;
        AccountRules.Collect(this, loot);
        if (State.Deck.Count > slotsBefore)
            loot.Slots.Add(State.Deck.Select(static slot => new OpenChestResponse.Types.Slot { Id = slot.Id, CardId = slot.CardId }));
        return loot;
    }
}
