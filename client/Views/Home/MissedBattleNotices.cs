using System.Collections;
using Taloran.Client.App;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Client;
using Taloran.Shared.Protos;
using static Taloran.Shared.Protos.GetLogsResponse.Types;

namespace Taloran.Client.Views.Home;

/// <summary>Shows the results that the player missed because of a crash, a lost connection or a closed window.</summary>
internal static class MissedBattleNotices
{
    /// <summary>Adds notices whenever the battle log has been loaded. Run this as a routine of the home page.</summary>
    public static IEnumerator Watch(CacheCollection caches, HomeNotices notices)
    {
        var (unseen, player) = (UnseenBattles.Instance, caches.PlayerCache.PublicId);
        for (IReadOnlyList<MatchLog>? log = null; ;)
        {
            while (caches.HistoryCache.BattleLogs == log)
                yield return null;
            log = caches.HistoryCache.BattleLogs!;
            foreach (var battle in unseen.GetBattles(player))
            {
                if (Describe(battle, log) is var (title, message))
                    notices.Add(title, message, () => unseen.Remove(battle.Id), id: battle.Id);
            }
        }
    }

    /// <summary>Returns the notice for a battle, or null while the battle may still continue without the player.</summary>
    private static (string Title, string Message)? Describe(UnseenBattles.Battle battle, IEnumerable<MatchLog> log)
    {
        var result = log.FirstOrDefault(result => result.MatchId == battle.Id);
        var opponent = result?.Opponent?.Name ?? battle.Bot;
        var defeat = battle.IsForfeited ? $"You gave up the battle against {opponent} by closing the game" : $"{opponent} beat you";
        return result switch
        {
            null when battle.Bot == null => null,
            null => ("Battle Cut Short", $"Your battle against {opponent} was cut short, so it doesn't count."),
            { Result: Result.Won, ScoreDelta: > 0 and var won } => ("Battle Won", $"You beat {opponent} and won {CountTrophies(won)}."),
            { Result: Result.Won } => ("Battle Won", $"You beat {opponent}."),
            { Result: Result.Lost, ScoreDelta: < 0 and var lost } => ("Battle Lost", $"{defeat}, and you lost {CountTrophies(-lost)}."),
            { Result: Result.Lost } => ("Battle Lost", $"{defeat}, but you lost no trophies."),
            _ => ("Battle Drawn", $"Neither you nor {opponent} won the battle."),
        };
    }

    private static string CountTrophies(int number) => StringUtils.FormatCount(number, "trophy", "trophies");
}
