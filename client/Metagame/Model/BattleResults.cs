using Taloran.Shared.Game.Model;
using Taloran.Shared.Protos;
using Reward = Taloran.Shared.Game.Model.Reward;

namespace Taloran.Client.Metagame.Model;

/// <summary>Converts battle results and rewards between the servers' format and the client's.</summary>
public static class BattleResults
{
    public static GameplayResult AsGameplayResult(this Result result) => result switch
    {
        Result.Won => GameplayResult.Victory,
        Result.Lost => GameplayResult.Defeat,
        _ => GameplayResult.Draw,
    };

    public static Result AsResult(this GameplayResult result) => result switch
    {
        GameplayResult.Victory => Result.Won,
        GameplayResult.Defeat => Result.Lost,
        _ => Result.Draw,
    };

    /// <summary>Returns the player's reward for a result, or null if there is none.</summary>
    public static Reward? GetFor(this Shared.Protos.Reward reward, GameplayResult result) => result switch
    {
        GameplayResult.Victory => new Reward
        {
            Score = reward.ScoreWon,
            SoftCurrency = reward.Soft,
            ChestArena = reward.Chest?.Arena ?? -1,
            ChestType = reward.Chest?.Type,
        }.WithLimited(reward.Limited),
        GameplayResult.Defeat => new() { Score = reward.ScoreLost },
        _ => null,
    };
}
