using Taloran.Client.Metagame.Config;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Protos;

namespace Taloran.Backend.Accounts;

public sealed partial class Account
{
    private const int Places = 4;
    private const int SeasonSeconds = 4 * 24 * 60 * 60;

    private PiggyBank Piggy => State.PiggyBank;

    private PiggyConfig PiggyConfig => _economy.Config.PiggyBankConfig.PiggyConfigs[Piggy.Level];

    /// <summary>Adds a chest in the first free place; there is none for it when all places for won chests are taken.</summary>
    public void AddChest(string category, string type, int arena)
    {
        if (category == ChestCategory.Match && Count(category) >= _economy.Config.ChestConfig.MatchChestSlotsData.Slots)
            return;
        var free = Enumerable.Range(1, Places).FirstOrDefault(id => State.Chests.All(chest => chest.Category != category || chest.Id != id), -1);
        State.Chests.Add(new Chest { Category = category, Type = type, Arena = Math.Max(1, arena), Id = free });
    }

    /// <summary>Starts the time that a chest needs, and answers its end.</summary>
    public long UnlockChest(string category, int id)
    {
        var chest = FindChest(category, id);
        if (chest.UnlocksAt == 0)
            chest.UnlocksAt = _now + GetDelay(chest);
        return chest.UnlocksAt;
    }

    public OpenChestResponse OpenChest(string category, int id)
    {
        var chest = FindChest(category, id);
        if (category == ChestCategory.Match && !IsDue(chest.UnlocksAt))
            throw Refusal.Conflict("still locked");
        if (category == ChestCategory.Victory && FindHelper(category).KeyCount < _economy.Config.ChestConfig.VictoryChestSlotsData.Cost)
            throw Refusal.Conflict("too few victories");
        return Empty(chest);
    }

    /// <summary>Opens a chest before its time, for gems.</summary>
    public OpenChestResponse HurryOpenChest(string category, int id)
    {
        var chest = FindChest(category, id);
        if (category != ChestCategory.Match)
            throw Refusal.Conflict("no chest that takes time");
        var left = chest.UnlocksAt == 0 ? GetDelay(chest) : (int)Math.Max(0, chest.UnlocksAt - _now);
        Pay(0, _economy.Config.ChestConfig.ConvertTimeToHard(left));
        return Empty(chest);
    }

    /// <summary>Notes the chest that a league season brought. Clients say it more than once.</summary>
    public void ClaimPrize(string type)
    {
        if (type is not ("silver" or "gold" or "great" or "magical"))
            throw Refusal.Invalid("no prize of the league");
        if (MayHavePrize)
            _record.Prize = type;
    }

    /// <summary>Opens the chest of a league season.</summary>
    public OpenChestResponse OpenPrize()
    {
        if (!MayHavePrize)
            throw Refusal.Conflict("no season has ended since the last prize");
        var type = _record.Prize is { Length: > 0 } prize ? prize : "silver";
        _record.Prize = "";
        _record.PrizesOpened++;
        return Collect(_economy.RollLoot(_random, type, 1));
    }

    public OpenChestResponse OpenPiggyBank()
    {
        var config = PiggyConfig;
        if (config.Progress(Piggy.Points) < _economy.Config.PiggyBankConfig.MinimumFactorToOpen)
            throw Refusal.Conflict("too little in it");
        Pay(0, config.CostInHard);
        var loot = new OpenChestResponse { Soft = config.GetReward("soft", Piggy.Points), Hard = config.GetReward("hard", Piggy.Points) };
        foreach (var (key, rarity) in new[] { ("common", CardRarity.Common), ("rare", CardRarity.Rare), ("epic", CardRarity.Epic) })
            _economy.AddCards(_random, loot, Arena, rarity, config.GetReward(key, Piggy.Points), 1);
        Piggy.Level = Math.Min(Piggy.Level + 1, _economy.Config.PiggyBankConfig.PiggyConfigs.Count);
        EmptyPiggyBank();
        return Collect(loot);
    }

    /// <summary>Counts a victory towards the next chest for victories.</summary>
    private void AddKey()
    {
        var helper = FindHelper(ChestCategory.Victory);
        if (Count(ChestCategory.Victory) > 0 || IsDue(helper.ReceiveAt))
            helper.KeyCount++;
    }

    // As many as seasons can have ended, however the player's devices count them.
    private bool MayHavePrize => _record.PrizesOpened <= (_now - Player.CreatedAt) / SeasonSeconds;

    private int Count(string category) => State.Chests.Count(chest => chest.Category == category);

    private Chest FindChest(string category, int id) =>
        State.Chests.FirstOrDefault(chest => chest.Category == category && chest.Id == id)
        // Free chests are alike. One that came here a moment earlier than on the device may have got another place.
        ?? State.Chests.FirstOrDefault(chest => chest.Category == category && category == ChestCategory.Free)
        ?? throw Refusal.NotFound("no such chest");

    private ChestHelper FindHelper(string category) => State.ChestHelpers.First(helper => helper.Category == category);

    // Clients show the time that the first arena's chests need.
    private int GetDelay(Chest chest) => (int)(_economy.Config.ChestConfig.GetChest(chest.Type, 1)?.DelayToOpen ?? TimeSpan.Zero).TotalSeconds;

    private void ReceiveChests(string category, ChestSlotData slots)
    {
        var helper = FindHelper(category);
        while (IsDue(helper.ReceiveAt))
        {
            var places = slots.Slots - Count(category);
            helper.ReceiveAt = places > 1 ? helper.ReceiveAt + slots.PeriodInSeconds : 0;
            if (places > 0)
                AddChest(category, category, Arena);
        }
    }

    private OpenChestResponse Empty(Chest chest)
    {
        var loot = _economy.RollLoot(_random, chest.Type, chest.Arena);
        State.Chests.Remove(chest);
        AddPoints(chest.Type);
        if (chest.Category is ChestCategory.Free or ChestCategory.Victory)
        {
            var helper = FindHelper(chest.Category);
            helper.KeyCount = 0;
            if (helper.ReceiveAt == 0)
                helper.ReceiveAt = _now + GetSlots(chest.Category).PeriodInSeconds;
        }
        return Collect(loot);
    }

    private ChestSlotData GetSlots(string category) =>
        category == ChestCategory.Free ? _economy.Config.ChestConfig.FreeChestSlotsData : _economy.Config.ChestConfig.VictoryChestSlotsData;

    private OpenChestResponse Collect(OpenChestResponse loot)
    {
        Earn(loot.Soft, loot.Hard);
        var deckChanged = false;
        foreach (var card in loot.Cards)
            deckChanged |= AddCard(card.Id, card.Copies);
        if (deckChanged)
            loot.Slots.Add(State.Deck.Select(static slot => new OpenChestResponse.Types.Slot { Id = slot.Id, CardId = slot.CardId }));
        return loot;
    }

    private void AddPoints(string chestType)
    {
        var wasFull = Piggy.Points == PiggyConfig.MaxPoints;
        Piggy.Points = Math.Min(Piggy.Points + _economy.Config.PiggyBankConfig.ChestPoints.GetValueOrDefault(chestType), PiggyConfig.MaxPoints);
        if (!wasFull && Piggy.Points == PiggyConfig.MaxPoints)
            Piggy.ExpiresAt = _now + PiggyConfig.ExpirationTimeInSeconds;
    }

    private void EmptyExpiredPiggyBank()
    {
        if (Piggy.Points == PiggyConfig.MaxPoints && Piggy.ExpiresAt > 0 && Piggy.ExpiresAt <= _now)
            EmptyPiggyBank();
    }

    private void EmptyPiggyBank() => (Piggy.Points, Piggy.StartedAt, Piggy.ExpiresAt) = (0, _now, long.MinValue);
}
