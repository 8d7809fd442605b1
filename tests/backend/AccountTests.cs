using Engine.Content;
using Google.Protobuf;
using Taloran.Shared.Protos;
using Taloran.Shared.Rules;

namespace Taloran.Backend.Tests;

public sealed class AccountTests
{
    private readonly TestPlayer _player = new();

    [Fact]
    public void First_chest_is_enough_to_upgrade_a_card_in_the_deck()
    {
        for (var i = 0; i < 20; i++)
        {
            var player = new TestPlayer();
            player.Account.UnlockChest(ChestCategories.Match, 1);
            player.Wait(0.01);

            var card = Assert.Single(player.Account.OpenChest(ChestCategories.Match, 1).Cards);

            Assert.Contains(player.Record.State.Deck, slot => slot.CardId == card.Id);
            player.Account.UpgradeCard(card.Id);
            Assert.Equal(2, player.Record.State.Collection.Single(owned => owned.Id == card.Id).Level);
        }
    }

    [Fact]
    public void Cards_and_chests_removed_from_the_game_do_not_block_slots()
    {
        var state = _player.Record.State;
        state.Collection.Add([new Card { Id = "removed", Copies = 1, Level = 1 }, new Card { Id = "champion", Copies = 1, Level = 1 }]);
        state.Deck[0].CardId = "removed";
        state.Deck[1].CardId = "removed too";
        state.Chests.Clear();
        state.Chests.Add(new Chest { Category = ChestCategories.Match, Type = "removed", Arena = 1, Id = 1 });
        state.Chests.Add(new Chest { Category = ChestCategories.Match, Type = "wooden", Arena = 99, Id = 2 });
        _player.Record.NextVictory = new Reward { Chest = new Reward.Types.Chest { Type = "removed" } };

        var account = _player.Account;

        Assert.Contains(state.Collection, static card => card.Id == "removed");
        Assert.All(account.Profile.Deck, static card => Assert.True(TestPlayer.Config.CardCollectionConfig.GetCardRarityById(card.Id) >= 0));
        Assert.Equal(state.Deck.Count, state.Deck.DistinctBy(static slot => slot.CardId).Count());
        account.ApplyResult(Result.Won, account.GetReward());
        foreach (var id in (int[])[1, 2, 3])
        {
            account.UnlockChest(ChestCategories.Match, id);
            _player.Wait(24);
            Assert.NotEmpty(_player.Account.OpenChest(ChestCategories.Match, id).Cards);
        }
    }

    [Fact]
    public void Rewards_and_offers_exclude_cards_the_client_does_not_support()
    {
        string[] unsupported = ["swordsman", "outrider", "sapper"];
        var player = new TestPlayer(unsupported);
        var deck = player.Record.State.Deck.Select(static slot => slot.CardId).ToArray();
        Assert.InRange(deck.Length, 4, 5);
        Assert.Empty(deck.Intersect(unsupported));
        var arenas = TestPlayer.Config.PlayerConfig;
        (player.Record.State.Player.Score, player.Record.State.Player.Hard) = (arenas.GetArenaData(arenas.NumberOfArenas)!.MinScore, 10_000);
        var cards = new HashSet<string>();
        for (var day = 0; day < 30; day++, player.Wait(24))
        {
            (player.Record.State.PiggyBank.Level, player.Record.State.PiggyBank.Points) = (4, 120);
            OpenChestResponse[] loot = [player.Account.OpenChest(ChestCategories.Free, 1), player.Account.OpenPiggyBank()];
            cards.UnionWith(loot.SelectMany(static loot => loot.Cards).Select(static card => card.Id));
            cards.UnionWith(
                player.Account.GetBundles()
                    .SelectMany(static bundle => bundle.Offers)
                    .SelectMany(static offer => offer.Items)
                    .Where(static item => item.Card != null)
                    .Select(static item => item.Card.Id));
        }

        Assert.Equal(TestPlayer.Economy.GetCards(arenas.NumberOfArenas).Except(unsupported).Order(), cards.Order());
    }

    [Fact]
    public void At_least_one_in_eight_victories_brings_a_better_chest()
    {
        var won = Enumerable.Range(0, 1000).Select(_ =>
        {
            var reward = _player.Account.GetReward();
            _player.Account.ApplyResult(Result.Won, reward);
            return reward.Chest.Type;
        }).ToArray();

        var mostFrequent = won.CountBy(static type => type).MaxBy(static kind => kind.Value).Key;
        Assert.Equal(TestPlayer.Economy.BattleChestTypes.Order(), won.Distinct().Order());
        Assert.Contains(won.Take(3), type => type != mostFrequent);
        Assert.All(won.Index().SkipLast(8), battle => Assert.Contains(won.Skip(battle.Index).Take(8), type => type != mostFrequent));
    }

    [Fact]
    public void Reward_for_the_next_victory_stays_the_same_until_it_is_won()
    {
        var first = Search();
        _player.Account.ApplyResult(Result.Won, new Reward());
        _player.Account.EndBotBattle(Result.Draw);
        Assert.Equal(first, Search());
        _player.Account.EndBotBattle(Result.Lost);

        var others = new HashSet<Reward>();
        for (var i = 0; i < 20; i++)
        {
            Assert.Equal(Search(), Search());
            _player.Account.ApplyResult(Result.Won, Search());
            _player.Record.State.Player.Score = 0;
            others.Add(Search());
        }

        Assert.InRange(others.Count, 15, 20);

        Reward Search() => _player.Account.BeginBotBattle(new Profile(), _player.Now).Reward;
    }

    [Fact]
    public void Unrewarded_victories_do_not_affect_the_next_chests()
    {
        Assert.Equal(Win(unrewarded: 0), Win(unrewarded: 7));

        static string[] Win(int unrewarded)
        {
            var account = new TestPlayer().Account;
            return [.. Enumerable.Range(0, 50).Select(_ =>
            {
                for (var i = 0; i < unrewarded; i++)
                    account.ApplyResult(Result.Won, new Reward());
                var reward = account.GetReward();
                account.ApplyResult(Result.Won, reward);
                return reward.Chest.Type;
            })];
        }
    }

    [Fact]
    public void Minimum_length_of_a_bot_battle_counts_from_the_end_of_the_previous_one()
    {
        _player.Account.BeginBotBattle(new Profile(), _player.Now);
        _player.Wait(41 / 3600.0);
        _player.Account.EndBotBattle(Result.Won);
        _player.Account.BeginBotBattle(new Profile(), _player.Now - 8);

        _player.Wait(35 / 3600.0);
        Assert.Throws<ApiException>(() => _player.Account.EndBotBattle(Result.Won));
        _player.Wait(6 / 3600.0);
        _player.Account.EndBotBattle(Result.Won);
    }

    [Fact]
    public void Free_chests_arrive_until_their_slots_are_full()
    {
        Assert.Equal(1, _player.CountChests(ChestCategories.Free));
        _player.Wait(100);
        Assert.Equal(2, _player.CountChests(ChestCategories.Free));

        _player.Account.OpenChest(ChestCategories.Free, 1);

        Assert.Equal(1, _player.CountChests(ChestCategories.Free));
        _player.Wait(4);
        Assert.Equal(2, _player.CountChests(ChestCategories.Free));
    }

    [Fact]
    public void Free_chest_opens_even_if_the_client_expects_it_in_another_slot()
    {
        _player.Wait(4 - (10 / 3600.0));
        _player.Account.OpenChest(ChestCategories.Free, 1);
        _player.Wait(20 / 3600.0);

        // On the server, the second chest is in slot 2 because slot 1 was still occupied.
        _player.Account.OpenChest(ChestCategories.Free, 1);

        Assert.Equal(0, _player.CountChests(ChestCategories.Free));
    }

    [Fact]
    public void Locked_chest_can_only_be_opened_early_with_gems()
    {
        _player.Account.AddChest(ChestCategories.Match, "great", 1);

        Assert.Throws<ApiException>(() => _player.Account.OpenChest(ChestCategories.Match, 2));
        _player.Account.UnlockChest(ChestCategories.Match, 2);
        _player.Wait(1);
        Assert.Throws<ApiException>(() => _player.Account.OpenChest(ChestCategories.Match, 2));
        var gems = _player.Hard;
        _player.Account.HurryOpenChest(ChestCategories.Match, 2);

        Assert.Equal(gems - 18, _player.Hard);
        Assert.Throws<ApiException>(() => _player.Account.HurryOpenChest(ChestCategories.Match, 2));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Opening_a_chest_early_costs_the_higher_of_the_shown_and_current_prices(bool honest)
    {
        _player.Account.AddChest(ChestCategories.Match, "great", 1);
        _player.Account.UnlockChest(ChestCategories.Match, 2);
        int GetPrice() =>
            TestPlayer.Config.ChestConfig.ConvertTimeToHard(
                (int)(_player.Record.State.Chests.Single(static chest => chest.Id == 2).UnlocksAt - _player.Now));
        var (gems, shown) = (_player.Hard, GetPrice());
        while (GetPrice() == shown)
            _player.Wait(1 / 3600.0);

        _player.Account.HurryOpenChest(ChestCategories.Match, 2, honest ? shown : 1);

        Assert.Equal(gems - (honest ? shown : shown - 1), _player.Hard);
    }

    [Fact]
    public void Victory_chest_opens_after_three_victories_since_it_arrived()
    {
        Assert.Throws<ApiException>(() => _player.Account.OpenChest(ChestCategories.Victory, 1));
        for (var i = 0; i < 3; i++)
            _player.Account.ApplyResult(Result.Won, new Reward { ScoreWon = 30 });

        _player.Account.OpenChest(ChestCategories.Victory, 1);

        // Victories do not count until the next chest arrives.
        _player.Account.ApplyResult(Result.Won, new Reward());
        Assert.Equal(0, _player.Record.State.ChestHelpers.Single(helper => helper.Category == ChestCategories.Victory).KeyCount);
    }

    [Fact]
    public void Missing_coins_for_a_card_upgrade_are_paid_in_gems()
    {
        var (card, config) = (_player.Record.State.Collection[0], TestPlayer.Config.CardCollectionConfig);
        var upgrade = config.GetUpgradeDataByCardKey(card.Id)![3];
        (card.Copies, card.Level, _player.Record.State.Player.Soft) = (upgrade.Copies, 4, 50);

        _player.Account.UpgradeCard(card.Id);

        Assert.Equal((0, 50 - config.ConvertSoftToHard(upgrade.SoftCost - 50)), (_player.Soft, _player.Hard));
        Assert.Equal((0, 5), (card.Copies, card.Level));
    }

    [Fact]
    public void Price_of_an_offer_rises_until_it_is_sold_out()
    {
        _player.Record.State.Player.Soft = 1_000_000_000;
        var offer = _player.Account.GetBundles().Single(bundle => bundle.Label == "daily.cards").Offers[0];
        var price = offer.Payment.Direct.Quantity;

        _player.Account.PurchaseOffer(offer.Id);
        _player.Account.PurchaseOffer(offer.Id);

        Assert.Equal(1_000_000_000 - 3 * price, _player.Soft);
        for (var bought = 2; bought < offer.Stock; bought++)
            _player.Account.PurchaseOffer(offer.Id);
        Assert.Throws<ApiException>(() => _player.Account.PurchaseOffer(offer.Id));
        _player.Wait(24);
        Assert.All(_player.Account.GetBundles(), bundle => Assert.True(bundle.Expiration > _player.Now));
    }

    [Fact]
    public void Daily_offers_are_only_replaced_early_if_a_game_update_changes_them()
    {
        _player.Record.State.Player.Soft = _player.Record.State.Player.Hard = 1_000_000;
        var offers = Read();
        _player.Account.PurchaseOffer(offers[0].Id);
        _player.Account.PurchaseOffer(offers[^1].Id);
        var remaining = Read();
        Assert.Equal(offers.Select(static offer => offer.Id), remaining.Select(static offer => offer.Id));
        Assert.Equal((1, 1), (remaining[0].Bought, remaining[^1].Bought));

        for (var i = 0; i < _player.Record.Bundles.Count; i++)
        {
            var bundle = OfferBundle.Parser.ParseFrom(_player.Record.Bundles[i]);
            bundle.Offers[0].Payment.Direct.Quantity--;
            _player.Record.Bundles[i] = bundle.ToByteString();
        }

        Assert.All(Read(), static offer => Assert.True(offer.Bought == 0 && TestPlayer.Economy.IsStillSold(offer)));

        Offer[] Read() => [.. _player.Account.GetBundles().SelectMany(static bundle => bundle.Offers)];
    }

    [Theory]
    [InlineData(3, 0)]
    [InlineData(1, 2)]
    public void Fully_upgraded_cards_are_only_offered_if_there_are_too_few_others(int upgradable, int offered)
    {
        foreach (var card in TestPlayer.Economy.GetCards(1))
            _player.Account.AddCard(card, 1);
        var fullyUpgraded = _player.Record.State.Collection.Skip(upgradable).ToDictionary(static card => card.Id);
        foreach (var card in fullyUpgraded.Values)
            card.Level = TestPlayer.Config.CardCollectionConfig.GetUpgradeDataByCardKey(card.Id)!.Length;

        for (var day = 0; day < 10; day++)
        {
            _player.Wait(24);
            var offers = _player.Account.GetBundles().Single(static bundle => bundle.Label == "daily.cards").Offers;
            Assert.Equal((3, offered), (offers.Count, offers.Count(offer => fullyUpgraded.ContainsKey(offer.Id))));
        }
    }

    [Theory]
    [InlineData("chest")]
    [InlineData("piggy bank")]
    [InlineData("prize")]
    public void Rewards_avoid_cards_that_need_no_more_copies(string source)
    {
        var state = _player.Record.State;
        _player.Wait(24 * 5);
        (state.Player.Score, state.Player.Hard, state.PiggyBank.Level, state.PiggyBank.Points) = (2400, 10_000, 4, 120);
        foreach (var card in TestPlayer.Economy.GetCards(5))
            _player.Account.AddCard(card, 1);
        var byRarity = state.Collection.GroupBy(static card => TestPlayer.Config.CardCollectionConfig.GetCardRarityById(card.Id)).ToArray();
        // These cards already have the copies for all further levels.
        foreach (var card in byRarity.SelectMany(static cards => cards.Skip(1)))
            card.Copies = 10_000;
        state.Chests.Clear();
        _player.Account.AddChest(ChestCategories.Match, "magical", 5);

        var loot = source switch
        {
            "piggy bank" => _player.Account.OpenPiggyBank(),
            "prize" => _player.Account.OpenPrize(),
            _ => _player.Account.HurryOpenChest(ChestCategories.Match, 1),
        };

        // Chests contain three different common cards, so they must include two that need no more copies.
        Assert.Equal(source == "piggy bank" ? 0 : 2, loot.Cards.Sum(card => byRarity.Any(cards => cards.First().Id == card.Id) ? 0 : card.Copies));
    }

    [Fact]
    public void Opening_chests_fills_the_piggy_bank_until_it_is_opened_or_expires()
    {
        var piggy = _player.Record.State.PiggyBank;
        Assert.Throws<ApiException>(() => _player.Account.OpenPiggyBank());
        for (var i = 0; i < 3; i++)
        {
            _player.Account.AddChest(ChestCategories.Store, "magical", 1);
            _player.Account.OpenChest(ChestCategories.Store, 1);
        }
        Assert.Equal((60, _player.Now + 604800), (piggy.Points, piggy.ExpiresAt));
        _player.Record.State.Player.Hard = 50;

        var loot = _player.Account.OpenPiggyBank();

        Assert.Equal((500, 40, 2, 0), (loot.Soft, loot.Hard, piggy.Level, piggy.Points));
        piggy.Points = 80;
        piggy.ExpiresAt = _player.Now + 10;
        _player.Wait(1);
        Assert.Equal(0, _player.Account.State.PiggyBank.Points);
    }

    [Fact]
    public void Piggy_bank_replaces_rarities_not_available_in_the_arena()
    {
        var piggy = _player.Record.State.PiggyBank;
        (piggy.Level, piggy.Points, _player.Record.State.Player.Hard) = (3, 100, 120);

        var loot = _player.Account.OpenPiggyBank();

        // Four epic cards are worth forty rare ones.
        Assert.Equal([160, 30 + 40], loot.Cards.Select(static card => card.Copies));
        Assert.All(loot.Cards, card => Assert.Contains(card.Id, TestPlayer.Economy.GetCards(1)));
    }

    [Fact]
    public void Player_gets_one_prize_chest_per_league_season()
    {
        const long Season = 1_800_300_000;
        _player.Account.ClaimPrize("magical");
        Assert.Throws<ApiException>(() => _player.Account.OpenPrize());
        _player.Record.State.Player.Score = 1300;
        _player.Wait(24 * 7);
        _player.Account.ClaimPrize("magical");
        _player.Account.ClaimPrize("magical");

        // The chest comes from the player's own arena, so it is larger than one from the first arena.
        Assert.True(_player.Account.OpenPrize(Season).Cards.Sum(card => card.Copies) > 90);
        // Another prize is available, but the prize of this season has already been opened.
        Assert.Throws<ApiException>(() => _player.Account.OpenPrize(Season));
        _player.Account.OpenPrize();
        Assert.Throws<ApiException>(() => _player.Account.OpenPrize());

        _player.Wait(24 * 4);

        _player.Account.OpenPrize();
    }

    [Theory]
    [InlineData(-57 * 365 * 24.0)]
    [InlineData(2 * 365 * 24.0)]
    [InlineData(1)]
    public void Temporarily_wrong_server_clock_neither_removes_chests_nor_adds_prizes(double hours)
    {
        _player.Wait(24 * 8);
        var piggy = _player.Record.State.PiggyBank;
        _player.Account.OpenPrize();
        _player.Wait(24 * 4);
        _player.Account.UnlockChest(ChestCategories.Match, 1);
        _player.Account.AddChest(ChestCategories.Match, "gold", 1);
        var chests = _player.Account.State.Chests.Count;
        if (hours < 24)
            (piggy.Points, piggy.ExpiresAt) = (60, _player.Now + 24 * 3600);

        _player.Wait(hours);
        _ = _player.Account;
        _player.Wait(-hours);

        Assert.Equal(chests, _player.Account.State.Chests.Count);
        Assert.Equal(hours < 24 ? 60 : 0, _player.Account.State.PiggyBank.Points);
        // Only the season that has just ended brings a prize.
        _player.Account.OpenPrize();
        Assert.Throws<ApiException>(() => _player.Account.OpenPrize());
        for (var season = 0; season < 3; season++)
        {
            _player.Wait(24 * 4);
            _player.Account.OpenPrize();
        }
    }

    [Fact]
    public void Waiting_times_are_normal_after_a_wrong_server_clock_is_corrected()
    {
        const double ThreeYears = 3 * 365 * 24;
        _player.Wait(ThreeYears);
        for (var i = 0; i < 3; i++)
            _player.Account.ApplyResult(Result.Won, new Reward());
        _player.Account.OpenChest(ChestCategories.Victory, 1);
        _player.Account.OpenChest(ChestCategories.Free, 1);
        _player.Account.UnlockChest(ChestCategories.Match, 1);
        _player.Account.GetBundles();
        _player.Account.OpenPrize();
        _player.Record.State.PiggyBank.Points = 59;
        _player.Account.AddChest(ChestCategories.Store, "magical", 1);
        _player.Account.OpenChest(ChestCategories.Store, 1);

        _player.Wait(-ThreeYears);

        var state = _player.Account.State;
        const int Hour = 3600, Tolerance = 30;
        Assert.All(state.ChestHelpers, timer => Assert.InRange(timer.ReceiveAt, 0, _player.Now + 24 * Hour + Tolerance));
        Assert.InRange(state.Chests.Single(static chest => chest.Category == ChestCategories.Match).UnlocksAt, 1, _player.Now + Hour);
        Assert.InRange(state.PiggyBank.ExpiresAt, _player.Now, _player.Now + 7 * 24 * Hour + Tolerance);
        Assert.All(_player.Account.GetBundles(), bundle => Assert.InRange(bundle.Expiration, _player.Now, _player.Now + 24 * Hour));
        _player.Wait(24 * 4);
        _player.Account.OpenPrize();
    }

    [Fact]
    public void Deck_fills_up_with_new_cards_but_never_holds_the_same_card_twice()
    {
        _player.Account.AddCard("outrider", 1);
        _player.Account.AddCard("sapper", 1);
        Assert.Equal((6, 7), (_player.Record.State.Deck.Count, _player.Record.State.Collection.Count));
        var second = _player.Record.State.Deck[1].CardId;

        _player.Account.UpdateDeck(1, "sapper");
        _player.Account.UpdateDeck(2, "sapper");

        Assert.Equal(["sapper", second], _player.Record.State.Deck.Take(2).Select(slot => slot.CardId));
        Assert.Throws<ApiException>(() => _player.Account.UpdateDeck(1, "trebuchet"));
    }

    [Fact]
    public void Chests_in_the_store_cost_more_in_a_higher_arena()
    {
        _player.Record.State.Player.Hard = 150;
        _player.Account.Purchase("chest_gold");
        Assert.Equal((100, 1), (_player.Hard, _player.CountChests(ChestCategories.Store)));

        _player.Record.State.Player.Score = 300;
        _player.Account.Purchase("chest_gold");

        Assert.Equal((40, 2), (_player.Hard, _player.CountChests(ChestCategories.Store)));
        Assert.Throws<ApiException>(() => _player.Account.Purchase("chest_gold"));
    }

    [Fact]
    public void Gem_pack_is_only_delivered_after_a_payment_with_real_money()
    {
        var gems = _player.Hard;

        Assert.Throws<ApiException>(() => _player.Account.Purchase("gems_pouch"));
        _player.Account.DeliverProduct("gems_pouch");

        Assert.Equal(gems + 500, _player.Hard);
    }

    [Fact]
    public void Player_gets_a_store_offer_on_reaching_a_new_arena()
    {
        _player.Record.State.Player.Score = _player.Record.State.Stats.MaxScore = TestPlayer.Economy.Config.PlayerConfig.Arenas[1].MinScore - 10;

        _player.Account.ApplyResult(Result.Won, new Reward { ScoreWon = 30 });

        Assert.Contains(_player.Account.GetBundles(), bundle => bundle.Label == "arena.2");
        Assert.Equal(-20, _player.Account.ApplyResult(Result.Lost, new Reward { ScoreLost = -20 }));
    }

    [Theory]
    [InlineData(null)]
    [InlineData("great")]
    public void UnlockEverything_adds_the_cards_chests_and_offers_of_an_arena(string? chest)
    {
        _player.Account.UnlockEverything(3, chest);
        _player.Wait(1);

        Assert.Equal(
            ["outrider", "sapper"],
            _player.Record.State.Collection.Select(static card => card.Id).Intersect(["outrider", "sapper", "trebuchet"]).Order());
        var chests = _player.Record.State.Chests.Where(static won => won.Category == ChestCategories.Match).ToList();
        Assert.Equal(4, chests.Count);
        Assert.All(chests, won => Assert.Equal(3, won.Arena));
        if (chest != null)
            Assert.All(chests, won => Assert.Equal(chest, won.Type));
        _player.Account.OpenChest(ChestCategories.Match, chests[0].Id);
        Assert.Equal((2, 1), (_player.CountChests(ChestCategories.Free), _player.CountChests(ChestCategories.Victory)));

        var deals = _player.Account.GetBundles().SelectMany(static bundle => bundle.Offers).Select(static offer => offer.Id);
        Assert.Empty(new[] { "arena.3", "deal_coins", "deal_great", "deal_gold" }.Except(deals));
        _player.Account.PurchaseOffer("deal_great");

        Assert.Contains("no arena 99", Assert.Throws<ContentException>(() => new TestPlayer().Account.UnlockEverything(99, null)).Message);
        Assert.Contains("no chest 'empty'", Assert.Throws<ContentException>(() => new TestPlayer().Account.UnlockEverything(null, "empty")).Message);
    }
}
