using Engine.Services;
using Taloran.Client.App;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Protos;
using static Taloran.Shared.Protos.GetLogsResponse.Types;

namespace Taloran.Client.Views.Home;

/// <summary>Whoever closes the window in a battle gives up, and is told so at the next start. A crash or a lost connection costs nobody anything.</summary>
internal static class LeftBattle
{
    private const string Key = "leftBattleId";

    /// <param name="id">The battle's id in the servers' log.</param>
    /// <param name="giveUp">Ends the player's part in the battle, whether it has begun or not.</param>
    public static void Watch(string id, IGameplay gameplay, Application application, Action giveUp)
    {
        application.Quitting += Leave;
        gameplay.OnDisconnected += Forget;
        gameplay.OnError += Forget;
        gameplay.OnFinished += _ => Forget();

        void Forget() => application.Quitting -= Leave;

        void Leave()
        {
            AccountPrefs.SetString(Key, id);
            AccountPrefs.Save();
            giveUp();
        }
    }

    /// <summary>Answers once which battle the player has left, or null.</summary>
    public static string? TakeId()
    {
        if (AccountPrefs.GetString(Key) is not { Length: > 0 } id)
            return null;
        AccountPrefs.DeleteKey(Key);
        AccountPrefs.Save();
        return id;
    }

    /// <summary>Tells that a battle was lost; null when it was not, as it went on if nobody heard that the player gave up.</summary>
    /// <param name="battles">Those that the servers know.</param>
    public static string? Describe(string id, IEnumerable<MatchLog> battles) => battles.FirstOrDefault(battle => battle.MatchId == id) switch
    {
        { Result: Result.Lost, ScoreDelta: < 0 and var lost } => $"You left the last battle and lost {StringUtils.Count(-lost, "trophy", "trophies")}.",
        { Result: Result.Lost } => "You left the last battle, so it was lost.",
        _ => null,
    };
}
