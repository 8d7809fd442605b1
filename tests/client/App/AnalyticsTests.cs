using Qel.Modules;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Client;
using Taloran.Client.Metagame.Model;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Tests;

public sealed class AnalyticsTests
{
    [Fact]
    public void Analytics_events_have_the_expected_names_and_parameters()
    {
        using var window = new Window();
        var account = TestAccount.CreateRich();
        var events = new List<string>();
        ModuleStartUp.Register(window.Host);
        window.Host.StartUp.Run(static () => { });
        Qel.Modules.Analytics.AddLogger(new Recorder(events));
        var (chests, store) = (account.Caches.ChestCache, account.Caches.StoreCache);
        (Action Send, string Text)[] table =
        [
            (() => App.Analytics.CurrencyChange(100, -5, "Hard"), "CurrencyChange ResourceType=Hard OldCurrency=100 NewCurrency=-5"),
            (() => App.Analytics.ClickOpenChest("gold", 4, 3600), "ClickChest ChestType=gold ChestArena=4 SecondsToUnlock=3,600.00"),
            (() => App.Analytics.FillPiggyBank(2, 5, 50, 0.5f, false, true), "PiggyBank:Fill Level=2 AdditionalPoints=5 TotalPoints=50 Percentage=0.50 IsFull=False TriedToAddPointsWhileFull=True"),
            (() => App.Analytics.CompleteTutorialStep(TutorialStep.InputName), "CompleteTutorialStep Step=InputName; TutorialFunnelSteps stepName=InputName"),
            (() => App.Analytics.FinishMatch("secret", "twin_fords", null, GameplayResult.Draw), "FinishMatch BattleId=2bb80d537b1da3e3 Map=twin_fords Deck=empty Result=Draw; FinishAnyMatch"),
            (() => App.Analytics.OpenChest("free", 1, ChestSlot.ChestCategory.Free, [], new ChestReward(5, 0, [new ChestCard("archer", 3, false), new ChestCard("sapper", 1, true)])),
                "OpenChest ChestType=free ChestArena=1 Source=free Deck=empty SoftReceived=5 HardReceived=0 CardsReceived=archer|3_sapper|1"),
            (() => App.Analytics.PlayerStatus(1, 2, chests.FreeChests, chests.MatchChests.Take(1), true, chests.VictoryChestHelper),
                "PlayerStatus HardCurrencyStock=1 SoftCurrencyStock=2 AvailableFreeChests=1 AvailableLockedChest=gold|05/01/2026 11:59:00 AvailableVictoryChest=2"),
            (() => App.Analytics.EnterStore(1, 60, 3, null, null), "Store:Enter DailyOffer=none CardOffer=none SoftCurrencyStock=1 HardCurrencyStock=60 Trophies=3"),
        ];

        foreach (var (send, text) in table)
        {
            events.Clear();
            send();
            Assert.Equal(text, string.Join("; ", events));
        }
        events.Clear();
        App.Analytics.EnterStore(1, 60, 3, null, store.DailyOfferBundle);
        Assert.Equal("HasHardToBuySpecialOffer", events[^1]);
    }

    private sealed class Window : TestWindow;

    private sealed class Recorder(List<string> events) : IAnalyticsLogger
    {
        public void LogEvent(string eventId, IReadOnlyDictionary<string, string> parameters, bool oneTime) =>
            events.Add(string.Join(' ', parameters.Select(static pair => $"{pair.Key}={pair.Value}").Prepend(eventId)));
    }
}
