using Taloran.Client.App;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Views.Gameplay;

/// <summary>Keeps the bots that a player meets about as strong as the player (dynamic difficulty).</summary>
public static class BotLevelEstimator
{
    private const string DifficultyLevelKey = "BotDifficultyLevel";
    private const string OfflineWinStreakKey = "OfflineWinStreak";
    private const string OfflineLoseStreakKey = "OfflineLoseStreak";

    public static BotProfile.DifficultyLevel GlobalDifficultyLevel
    {
        get => (BotProfile.DifficultyLevel)EnvPlayerPrefs.GetInt(DifficultyLevelKey);
        set => Store(DifficultyLevelKey, (int)value);
    }

    /// <summary>The number of victories in a row against bots.</summary>
    public static int OfflineMatchWinStreak
    {
        get => EnvPlayerPrefs.GetInt(OfflineWinStreakKey);
        set => Store(OfflineWinStreakKey, value);
    }

    /// <summary>The number of defeats in a row against bots. Has no effect on the difficulty.</summary>
    public static int OfflineMatchLoseStreak
    {
        get => EnvPlayerPrefs.GetInt(OfflineLoseStreakKey);
        set => Store(OfflineLoseStreakKey, value);
    }

    /// <summary>Makes the next bots weaker after each defeat, and stronger after every second victory in a row. Ignores draws.</summary>
    public static void UpdateDifficultyLevel(GameplayResult result)
    {
        var level = GlobalDifficultyLevel;
        switch (result)
        {
            case GameplayResult.Draw:
                return;
            case GameplayResult.Defeat:
                OfflineMatchWinStreak = 0;
                OfflineMatchLoseStreak++;
                level--;
                break;
            case GameplayResult.Victory:
                OfflineMatchLoseStreak = 0;
                if (++OfflineMatchWinStreak % 2 == 0)
                    level++;
                break;
        }
        GlobalDifficultyLevel = (BotProfile.DifficultyLevel)Math.Clamp(
            (int)level,
            (int)BotProfile.DifficultyLevel.Easy,
            (int)BotProfile.DifficultyLevel.InsanelyHard);
    }

    private static void Store(string key, int value)
    {
        EnvPlayerPrefs.SetInt(key, value);
        EnvPlayerPrefs.Save();
    }
}
