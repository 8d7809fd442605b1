using Engine.Services;
using Taloran.Client.App;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Views.Home;

/// <summary>Whoever closes the window in a battle gives up, and is told so at the next start. A crash or a lost connection costs nobody anything.</summary>
internal static class LeftBattle
{
    private const string Key = "leftBattle";
    private const string ScoreKey = "leftBattleScore";

    /// <param name="score">The player's trophies before the battle.</param>
    public static void Watch(IGameplay gameplay, Application application, int score, Action? giveUp = null)
    {
        gameplay.OnStart += () => application.Quitting += Leave;
        gameplay.OnDisconnected += Forget;
        gameplay.OnError += Forget;
        gameplay.OnFinished += _ => Forget();

        void Forget() => application.Quitting -= Leave;

        void Leave()
        {
            AccountPrefs.SetInt(Key, 1);
            AccountPrefs.SetInt(ScoreKey, score);
            AccountPrefs.Save();
            giveUp?.Invoke();
        }
    }

    /// <summary>Tells once of each such battle what became of it; otherwise null.</summary>
    /// <param name="score">The player's trophies now.</param>
    public static string? TakeNews(int score)
    {
        if (AccountPrefs.GetInt(Key) == 0)
            return null;
        var lost = AccountPrefs.GetInt(ScoreKey) - score;
        AccountPrefs.DeleteKey(Key);
        AccountPrefs.DeleteKey(ScoreKey);
        AccountPrefs.Save();
        return lost > 0 ? $"You left the last battle and lost {StringUtils.Count(lost, "trophy", "trophies")}." : "You left the last battle, so it was lost.";
    }
}
