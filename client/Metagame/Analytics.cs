using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using Engine;
using Google.Protobuf;
using Google.Protobuf.Collections;
using Qel;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Client;
using Taloran.Client.Metagame.Model;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Protos;
using Card = Taloran.Client.Metagame.Model.Card;
using ChestHelper = Taloran.Client.Metagame.Cache.ChestHelper;
using Facade = Qel.Modules.Analytics;

namespace Taloran.Client.App;

/// <summary>Sends the game's analytics events through the analytics module.</summary>
public static class Analytics
{
    private const string NetRevenueToken = "sdk_iapsubNetRevenue";

    private static float FixedDelta => EngineHost.Current!.StepLength;

    /// <summary>Adds every future event to crash reports as a breadcrumb.</summary>
    public static void Setup() => Facade.AddLogger(new ObservabilityAnalyticsLogger());

    public static void Initialize(string playerId)
    {
        PlayerProfile.PlayerId = playerId;
        SendEvent("GameStartSession");
    }

    public static void PlayerStatus(
        int hard,
        int soft,
        IEnumerable<ChestSlot> free,
        IEnumerable<ChestSlot> match,
        bool hasVictory,
        ChestHelper? victory) => SendEvent(
        "PlayerStatus",
        ("HardCurrencyStock", hard),
        ("SoftCurrencyStock", soft),
        ("AvailableFreeChests", free.Count()),
        ("AvailableLockedChest", Describe(match)),
        ("AvailableVictoryChest", hasVictory && victory != null ? victory.Keys : -1));

    public static void PlayerLevelUp(int newLevel) => SendEvent("PlayerLevelUp", ("NewLevel", newLevel));

    public static void CurrencyChange(int oldCurrency, int newCurrency, string resourceType) =>
        SendEvent("CurrencyChange", ("ResourceType", resourceType), ("OldCurrency", oldCurrency), ("NewCurrency", newCurrency));

    public static void UnhandledException(string content) => SendEvent("UnhandledException", ("Content", content));

    public static void StartMatch(string matchToken, string map, Deck? deck)
    {
        SendEvent("StartMatch", ("BattleId", Hash(matchToken)), ("Map", map), ("Deck", Describe(deck)), ("FixedDelta", FixedDelta));
        SendEvent("StartAnyMatch");
    }

    public static void FinishMatch(string matchToken, string map, Deck? deck, GameplayResult result)
    {
        SendEvent("FinishMatch", ("BattleId", Hash(matchToken)), ("Map", map), ("Deck", Describe(deck)), ("Result", result));
        SendEvent("FinishAnyMatch");
    }

    public static void ExitMatch(string matchId, string map, Deck? deck, string reason) =>
        SendEvent("ExitMatch", ("BattleId", matchId), ("Map", map), ("Deck", Describe(deck)), ("Reason", reason));

    public static void MatchStatus(
        string matchId,
        string map,
        int countTroops,
        int countTerritories,
        int gold,
        int ping,
        int remainingTimeInSeconds) => SendEvent(
        "MatchStatus",
        ("BattleId", matchId),
        ("Map", map),
        ("CountTroops", countTroops),
        ("CountTerritories", countTerritories),
        ("Gold", gold),
        ("Ping", ping),
        ("RemainingTimeInsSeconds", remainingTimeInSeconds));

    public static void StartOfflineMatch(string map, Deck? deck, Deck? botDeck)
    {
        SendEvent("StartOfflineMatch", ("Map", map), ("Deck", Describe(deck)), ("BotDeck", Describe(botDeck)));
        SendEvent("StartAnyMatch");
    }

    public static void FinishOfflineMatch(string map, Deck? deck, Deck? botDeck, GameplayResult result)
    {
        SendEvent("FinishOfflineMatch", ("Map", map), ("Deck", Describe(deck)), ("BotDeck", Describe(botDeck)), ("Result", result));
        SendEvent("FinishAnyMatch");
    }

    public static void StartPracticeMatch() => SendEvent("StartPracticeMatch");

    public static void FinishPracticeMatch(GameplayResult result) => SendEvent("FinishPracticeMatch", ("Result", result));

    public static void MatchmakingError(string code) => SendEvent("MatchmakingError", ("Code", code));

    public static void ActionScheduled(int actionId, Team team, string body) =>
        SendEvent("ActionScheduled", ("ActionId", actionId), ("Team", team), ("Body", body));

    public static void ActionConfirmed(int actionId, Team team) => SendEvent("ActionConfirmed", ("ActionId", actionId), ("Team", team));

    public static void ActionCanceled(int actionId, Team team, string reason) =>
        SendEvent("ActionCanceled", ("ActionId", actionId), ("Team", team), ("Reason", reason));

    public static void StartTutorialStep(TutorialStep step) => SendEvent("StartTutorialStep", ("Step", step), ("FixedDelta", FixedDelta));

    public static void CompleteTutorialStep(TutorialStep step)
    {
        SendEvent("CompleteTutorialStep", ("Step", step));
        SendEvent("TutorialFunnelSteps", ("stepName", step));
    }

    public static void SendTutorialStoryStepToFunnel(string step, string storyStep) => SendEvent("TutorialFunnelSteps", ("stepName", $"{step}.{storyStep}"));

    public static void TutorialFunnelComplete() => SendEvent("TutorialFunnelComplete");

    public static void StartTutorialStoryStep(string step, string storyStep) => SendEvent("StartTutorialStoryStep", ("Step", step), ("StoryStep", storyStep));

    public static void PausedTutorialStoryStep(string step, string? storyStep) =>
        SendEvent("PausedTutorialStoryStep", ("Step", step), ("StoryStep", storyStep));

    public static void ResumedTutorialStoryStep(string step, string? storyStep) =>
        SendEvent("ResumedTutorialStoryStep", ("Step", step), ("StoryStep", storyStep));

    public static void HasMatchChestToUnlock() => SendEvent("HasMatchChestToUnlock");

    public static void HasMatchChestToOpen() => SendEvent("HasMatchChestToOpen");

    public static void HasVictoryChestToOpen() => SendEvent("HasVictoryChestToOpen");

    public static void HasFreeChestToOpen() => SendEvent("HasFreeChestToOpen");

    public static void ClickOpenChest(string chestType, int chestArena, double secondsToUnlock) =>
        SendEvent("ClickChest", ("ChestType", chestType), ("ChestArena", chestArena), ("SecondsToUnlock", TwoDecimals(secondsToUnlock)));

    public static void StartUnlockingChest(string chestType, int chestArena) =>
        SendEvent("StartUnlockingChest", ("ChestType", chestType), ("ChestArena", chestArena));

    public static void HurryOpenChest(string chestType, int chestArena, ChestSlot.ChestCategory chestCategory, int hurryOpenCost)
    {
        SendEvent(
            "OpenChest",
            ("ChestType", chestType),
            ("ChestArena", chestArena),
            ("ChestCategory", ChestSlot.CategoryToString(chestCategory)),
            ("HurryOpenCost", hurryOpenCost));
        SendEvent("HurryOpenChest");
    }

    public static void OpenChest(
        string chestType,
        int chestArena,
        ChestSlot.ChestCategory chestCategory,
        IEnumerable<Card> deck,
        ChestReward reward) => SendEvent(
        "OpenChest",
        ("ChestType", chestType),
        ("ChestArena", chestArena),
        ("Source", ChestSlot.CategoryToString(chestCategory)),
        ("Deck", Describe(deck)),
        ("SoftReceived", reward.Soft),
        ("HardReceived", reward.Hard),
        ("CardsReceived", Join(reward.Cards.Select(static card => $"{card.Key}|{card.Amount}"))));

    public static void FillPiggyBank(
        int level,
        int additionalPoints,
        int totalPoints,
        float percentage,
        bool isFull,
        bool triedToAddPointsWhileFull) => SendEvent(
        "PiggyBank:Fill",
        ("Level", level),
        ("AdditionalPoints", additionalPoints),
        ("TotalPoints", totalPoints),
        ("Percentage", TwoDecimals(percentage)),
        ("IsFull", isFull),
        ("TriedToAddPointsWhileFull", triedToAddPointsWhileFull));

    public static void OpenPiggyBank(string chestType, bool isFull, int level) =>
        SendEvent("PiggyBank:Open", ("ChestType", chestType), ("IsFull", isFull), ("Level", level));

    public static void EnterStore(int softCurrencyStock, int hardCurrencyStock, int trophies, OfferBundle? cardOffer, OfferBundle? dailyOffer)
    {
        SendStoreEvent("Store:Enter", softCurrencyStock, hardCurrencyStock, trophies, cardOffer, dailyOffer);
        if (dailyOffer?.Offers.Any(offer => offer.Payment?.Direct is { Currency: "hard" } price && price.Quantity <= hardCurrencyStock) == true)
            SendEvent("HasHardToBuySpecialOffer");
    }

    public static void ExitStore(int softCurrencyStock, int hardCurrencyStock, int trophies, OfferBundle? cardOffer, OfferBundle? dailyOffer) =>
        SendStoreEvent("Store:Exit", softCurrencyStock, hardCurrencyStock, trophies, cardOffer, dailyOffer);

    public static void BuyCardFromStore(string cardId, Offer offer) => SendEvent("Store:BuyCard", ("CardId", cardId), ("Offer", Describe(offer)));

    public static void BuyChestFromStore(string chestType, int chestArena, ChestSlot.ChestCategory chestCategory, OrderData chestOrder) => SendEvent(
        "Store:BuyChest",
        ("ChestType", chestType),
        ("ChestArena", chestArena),
        ("ChestCategory", ChestSlot.CategoryToString(chestCategory)),
        ("ChestOrder", chestOrder.OrderId));

    public static void BuySpecialOffer(string offerId, string offerName, RepeatedField<Item> items) =>
        SendEvent("Store:BuySpecialOffer", ("OfferId", offerId), ("items", string.Join(';', items.Select(Describe))), ("OfferName", offerName));

    public static void BuyIap(string iapId, IEnumerable<OrderItem> orderItems)
    {
        SendEvent("Store:BuyIap", ("IapId", iapId), ("items", string.Join('_', orderItems.Select(static item => $"{item.ItemId}: {item.Amount}"))));
        SingularAnalytics.SendEvent(NetRevenueToken);
    }

    public static void BuySoftFromStore(string orderId, int hardPrice, int amountOfSoft) =>
        SendEvent("Store:BuySoft", ("OrderId", orderId), ("HardPrice", hardPrice), ("AmountOfSoft", amountOfSoft));

    public static void ClickCard(string cardId, int amount, int upgradeCurrencyAmount, bool isLock, int upgradeCardAmount, int level) => SendEvent(
        "Card:ShowPopup",
        ("CardId", cardId),
        ("Amount", amount),
        ("UpgradeCurrencyAmount", upgradeCurrencyAmount),
        ("IsLock", isLock),
        ("UpgradeCardAmount", upgradeCardAmount),
        ("Level", level));

    public static void AttemptUpgradeCard(string cardId) => SendEvent("AttemptUpgradeCard", ("CardId", cardId));

    public static void ShowCompleteWithHard(string cardId, int hardCost) => SendEvent("Card:ShowCompleteWithHard", ("CardId", cardId), ("HardCost", hardCost));

    public static void UpgradeCard(string cardId, int newLevel, int amount, int upgradeCurrencyAmount) =>
        SendEvent("Card:Upgrade", ("CardId", cardId), ("NewLevel", newLevel), ("Amount", amount), ("UpgradeCurrencyAmount", upgradeCurrencyAmount));

    public static void ChangeDeckCard(string cardId, string newCardId) => SendEvent("ChangeDeckCard", ("CardId", cardId), ("NewCardId", newCardId));

    public static void OpenDeckManagement(int softCurrencyStock, int hardCurrencyStock, int trophies, IEnumerable<Card> deck) =>
        SendArmyEvent("Army:Enter", softCurrencyStock, hardCurrencyStock, trophies, deck);

    public static void ExitDeckManagement(int softCurrencyStock, int hardCurrencyStock, int trophies, IEnumerable<Card> deck) =>
        SendArmyEvent("Army:Exit", softCurrencyStock, hardCurrencyStock, trophies, deck);

    public static void OpenMatchmaking() => SendEvent("OpenMatchmaking");

    public static void OpenRanking() => SendEvent("OpenRanking");

    public static void OpenBrambleLeague() => SendEvent("OpenBrambleLeague");

    public static void OpenSettings() => SendEvent("OpenSettings");

    public static void OpenNews() => SendEvent("OpenNews");

    public static void GotPrizeInLeague(int position) => SendEvent("GotPrizeInLeague", ("Position", position));

    public static void ShowedRatingRequest() => SendEvent("ShowedRatingRequest");

    public static void AnsweredRatingRequest(bool answer) => SendEvent("AnsweredRatingRequest", ("Answer", answer));

    public static void AskedForRating() => SendEvent("AskedForRating");

    private static void SendStoreEvent(string eventId, int soft, int hard, int trophies, OfferBundle? cardOffer, OfferBundle? dailyOffer) => SendEvent(
        eventId,
        ("DailyOffer", Describe(dailyOffer)),
        ("CardOffer", Describe(cardOffer)),
        ("SoftCurrencyStock", soft),
        ("HardCurrencyStock", hard),
        ("Trophies", trophies));

    private static void SendArmyEvent(string eventId, int soft, int hard, int trophies, IEnumerable<Card> deck) =>
        SendEvent(eventId, ("Deck", Describe(deck)), ("SoftCurrencyStock", soft), ("HardCurrencyStock", hard), ("Trophies", trophies));

    private static void SendEvent(string eventId, params ReadOnlySpan<(string Name, object? Value)> parameters)
    {
        var values = new Dictionary<string, string>();
        foreach (var (name, value) in parameters)
            values[name] = Convert.ToString(value, CultureInfo.InvariantCulture) ?? "";
        Facade.SendEvent(eventId, values);
    }

    // Hashes the token of a battle because anybody who knows the token could join in the player's place.
    private static string Hash(string matchToken) => Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(matchToken)).AsSpan(0, 8));

    private static string TwoDecimals(double value) => value.ToString("N2", CultureInfo.InvariantCulture);

    private static string Describe(Deck? deck) => deck == null ? "empty" : string.Join('_', deck.Select(static card => $"{card.Key}|{card.Level}"));

    private static string Describe(IEnumerable<Card> cards) => Join(cards.Select(static card => $"{card.CardId}|{card.Level}"));

    private static string Describe(IEnumerable<ChestSlot> slots) =>
        Join(slots.Select(static slot => $"{slot.ChestId}|{slot.UnlocksAt.ToString(CultureInfo.InvariantCulture)}"));

    private static string Describe(IMessage? message) => message == null ? "none" : JsonFormatter.Default.Format(message);

    private static string Join(IEnumerable<string> items) => string.Join('_', items) is { Length: > 0 } text ? text : "empty";
}
