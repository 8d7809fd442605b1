using Engine;
using Qel;
using Qel.Modules;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Model;
using Taloran.Shared.Protos;
using Reminders = Qel.Modules.Notifications;

namespace Taloran.Client.App;

/// <summary>The reminders that players get while they are away.</summary>
public static class Notifications
{
    private const int MinutesBeforeOfferExpires = 30;

    private static readonly TimeSpan SoonAfterLeaving = TimeSpan.FromMinutes(3);

    /// <summary>Registers the reminders. Most of them depend on the state of the caches when the player leaves.</summary>
    public static void Initialize(CacheCollection caches)
    {
        Reminders.AskForPermission();
        Reminders.ClearRegisterLocalSchedulers();
        Reminders.RegisterCustomRetentationMessages(() => GetRetentionNotifications(caches.PlayerCache.Name));
        Reminders.RegisterLocalScheduler(() => GetLocalNotifications(caches));
    }

    public static IEnumerable<GameNotification> GetLocalNotifications(CacheCollection caches)
    {
        var (now, store, chests) = (AppDateTime.UtcNow, caches.StoreCache, caches.ChestCache);
        if (store.ArenaOfferBundle is { } arenaOffer && arenaOffer.Offers.Any(static offer => offer.Stock > 0)
            && GetExpiration(arenaOffer) is var offerEnd && offerEnd.AddMinutes(-MinutesBeforeOfferExpires) > now)
        {
            yield return CreateReminder(
                "OfferExpiring",
                $"A special offer expires in {MinutesBeforeOfferExpires} minutes, don't miss it!",
                offerEnd.AddMinutes(-MinutesBeforeOfferExpires));
        }
        if (store.CardOfferBundle is { } cardOffer && GetExpiration(cardOffer) is var reset && reset > now)
            yield return CreateReminder("StoreReset", "New items in the store, come and take a look!", reset);
        if (LeagueCache.HasStarted && now + caches.LeagueCache.TimeLeftInSeason is var seasonEnd && seasonEnd.AddDays(-1) > now)
            yield return CreateReminder("LeagueReset", "Your bramble league will end in a day, fight for prizes!", seasonEnd.AddDays(-1));
        if (chests.FreeChestHelper is { IsScheduled: true } free)
            yield return CreateReminder("FreeChestArrived", "Free chest available, come and collect it!", free.ToBeReceivedAt);
        if (chests is { VictoryChestHelper: { IsScheduled: true } victory, VictoryChests.Count: 0 })
            yield return CreateReminder("VictoryChestArrived", "Victory chest available, let's crush some enemies!", victory.ToBeReceivedAt);
        foreach (var reminder in CreateMatchChestReminders(chests.MatchChests, caches.PlayerCache.Name, now))
            yield return reminder;
    }

    private static IEnumerable<GameNotification> CreateMatchChestReminders(IReadOnlyList<ChestSlot> chests, string player, DateTime now)
    {
        var states = chests.ToLookup(ChestSlot.GetChestState);
        if (states.Contains(ChestSlot.ChestState.Unlocked))
            yield return CreateReminder("UnlockedChestNotOpened", "Master, you forgot to open a chest!", now + SoonAfterLeaving);
        if (chests.Count > 0 && states[ChestSlot.ChestState.Locked].Count() == chests.Count)
            yield return CreateReminder("NoChestUnlocking", "Master, you forgot to unlock a chest!", now + SoonAfterLeaving);
        if (states[ChestSlot.ChestState.Unlocking].FirstOrDefault() is not { } unlocking)
            yield break;
        yield return CreateReminder("ChestUnlockedFirst", "A chest has just been unlocked, come and open it!", unlocking.UnlocksAt);
        yield return CreateReminder("ChestUnlocked4HoursLater", $"{player}, you have an unlocked chest waiting.", unlocking.UnlocksAt.AddHours(4));
    }

    private static GameNotification[] GetRetentionNotifications(string player)
    {
        var title = EngineHost.Current!.Application.Name;
        return
        [
            new GameNotification { Title = title, Message = "Come back and fight, soldier!" },
            new GameNotification { Title = title, Message = $"Hey {(player.Length > 0 ? player : "master")}, battle now with a powerful army!" },
            new GameNotification { Title = title, Message = "It is WAR time!" },
        ];
    }

    private static DateTime GetExpiration(OfferBundle bundle) => TimeUtils.ConvertLongToDateTime(bundle.Expiration);

    private static GameNotification CreateReminder(string occasion, string message, DateTime time) =>
        new() { Message = message, FireUtcDate = time, AnalyticsId = occasion + "Notification" };
}
