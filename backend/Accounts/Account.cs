using Taloran.Client.Metagame.Model;
using Taloran.Shared.Protos;

namespace Taloran.Backend.Accounts;

/// <summary>A player's account while a request works with it.</summary>
public sealed partial class Account
{
    // Clients judge by their own clocks, which may run a little ahead.
    private const int Tolerance = 30;
    private const int FirstSoft = 100;
    private const int FirstHard = 50;

    private readonly AccountRecord _record;
    private readonly Economy _economy;
    private readonly Random _random;
    private readonly long _now;

    private Account(AccountRecord record, Economy economy, Random random, long now) =>
        (_record, _economy, _random, _now) = (record, economy, random, now);

    public Player Player => State.Player;

    public PlayerStats Stats => State.Stats;

    /// <summary>What the player's device reads at every load.</summary>
    public AuthenticateResponse State => _record.State;

    /// <summary>The number of the arena that the player's score opens.</summary>
    public int Arena => _economy.GetArena(Player.Score);

    /// <summary>The player as battles and other players see him.</summary>
    public Profile Profile => new()
    {
        Id = Player.Id,
        Name = Player.Name,
        Locale = Player.Locale,
        Score = Player.Score,
        Level = Level,
        Deck = { State.Deck.Select(slot => new Profile.Types.Card { Id = slot.CardId, Level = Find(slot.CardId).Level }) },
    };

    private int Level => _economy.Config.PlayerConfig.GetPlayerLevel(Player.Experience).CurrentLevel;

    /// <summary>The account in a record, with everything done that its time has come for.</summary>
    public static Account Open(AccountRecord record, Economy economy, Random random, long now)
    {
        var account = new Account(record, economy, random, now);
        account.ReceiveChests(ChestCategory.Free, economy.Config.ChestConfig.FreeChestSlotsData);
        account.ReceiveChests(ChestCategory.Victory, economy.Config.ChestConfig.VictoryChestSlotsData);
        account.EmptyExpiredPiggyBank();
        return account;
    }

    /// <summary>Fills an empty record with what every player begins with.</summary>
    public static Account Create(AccountRecord record, string id, string locale, Economy economy, Random random, long now)
    {
        record.State = new AuthenticateResponse
        {
            Player = new Player { Id = id, Name = "Commander", Locale = locale, Soft = FirstSoft, Hard = FirstHard, CreatedAt = now },
            Stats = new PlayerStats(),
            PiggyBank = new PiggyBank { Level = 1, StartedAt = now, ExpiresAt = long.MinValue },
            Chests = { new Shared.Protos.Chest { Category = ChestCategory.Match, Type = "tutorial", Arena = 1, Id = 1 } },
            ChestHelpers =
            {
                new ChestHelper { Category = ChestCategory.Free, ReceiveAt = now },
                new ChestHelper { Category = ChestCategory.Victory, ReceiveAt = now },
                new ChestHelper { Category = ChestCategory.Match },
            },
        };
        var cards = economy.Config.CardCollectionConfig;
        foreach (var card in economy.GetCards(1).Where(card => cards.GetCardRarityById(card) == Shared.Game.Data.CardRarity.Common).Take(5))
        {
            record.State.Collection.Add(new Shared.Protos.Card { Id = card, Copies = 1, Level = 1 });
            record.State.Deck.Add(new Slot { Id = record.State.Deck.Count + 1, CardId = card });
        }
        return Open(record, economy, random, now);
    }

    /// <summary>Takes a price, or refuses when the player has not enough.</summary>
    public void Pay(int soft, int hard)
    {
        if (soft < 0 || hard < 0 || Player.Soft < soft || Player.Hard < hard)
            throw Refusal.Conflict("too expensive");
        Player.Soft -= soft;
        Player.Hard -= hard;
    }

    public void Earn(int soft, int hard)
    {
        Player.Soft = (int)Math.Min(int.MaxValue, (long)Player.Soft + soft);
        Player.Hard = (int)Math.Min(int.MaxValue, (long)Player.Hard + hard);
    }

    /// <summary>Hands out goods that were paid for.</summary>
    public void Grant(IEnumerable<OrderItem> items)
    {
        foreach (var item in items)
        {
            switch (item)
            {
                case { OrderItemType: OrderItemType.Chest }:
                    AddChest(ChestCategory.Store, item.ItemId, Arena);
                    break;
                case { OrderItemType: OrderItemType.Card }:
                    AddCard(item.ItemId, item.Amount);
                    break;
                case { ItemId: Currency.Soft }:
                    Earn(item.Amount, 0);
                    break;
                case { ItemId: Currency.Hard }:
                    Earn(0, item.Amount);
                    break;
            }
        }
    }

    /// <summary>Adds copies of a card. A new one takes a free place in the deck; answers whether it did.</summary>
    public bool AddCard(string cardId, int copies)
    {
        if (State.Collection.FirstOrDefault(card => card.Id == cardId) is { } owned)
        {
            owned.Copies += copies;
            return false;
        }
        State.Collection.Add(new Shared.Protos.Card { Id = cardId, Copies = copies, Level = 1, IsNew = true });
        if (State.Deck.Count >= _economy.Config.PlayerConfig.MaxDeckSize)
            return false;
        State.Deck.Add(new Slot { Id = State.Deck.Select(static slot => slot.Id).DefaultIfEmpty().Max() + 1, CardId = cardId });
        return true;
    }

    /// <summary>Puts an owned card into a place of the deck, unless it has one already.</summary>
    public void UpdateDeck(long slotId, string cardId)
    {
        Find(cardId);
        var slot = State.Deck.FirstOrDefault(slot => slot.Id == slotId) ?? throw Refusal.NotFound("no such place in the deck");
        if (State.Deck.All(other => other.CardId != cardId))
            slot.CardId = cardId;
    }

    /// <summary>Raises a card's level. Gems stand in for missing coins, all of which are then taken.</summary>
    public void UpgradeCard(string cardId)
    {
        var card = Find(cardId);
        var upgrades = _economy.Config.CardCollectionConfig.GetUpgradeDataByCardKey(cardId) ?? [];
        if (card.Level >= upgrades.Length)
            throw Refusal.Conflict("highest level");
        var upgrade = upgrades[card.Level - 1];
        if (card.Copies < upgrade.Copies)
            throw Refusal.Conflict("too few copies");
        if (Player.Soft >= upgrade.SoftCost)
            Pay(upgrade.SoftCost, 0);
        else
            Pay(Player.Soft, _economy.Config.CardCollectionConfig.ConvertSoftToHard(upgrade.SoftCost - Player.Soft));
        card.Copies -= upgrade.Copies;
        card.Level++;
        Player.Experience += upgrade.GivenExperience;
    }

    public void MarkNotNew(string cardId) => Find(cardId).IsNew = false;

    private Shared.Protos.Card Find(string cardId) => State.Collection.FirstOrDefault(card => card.Id == cardId) ?? throw Refusal.NotFound("card not owned");

    private bool IsDue(long time) => time > 0 && time <= _now + Tolerance;
}
