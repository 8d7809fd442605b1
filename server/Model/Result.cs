using Taloran.Shared.Game.Core;
using Reward = Taloran.Shared.Protos.Reward;

namespace Taloran.Server.Model;

/// <summary>The result of a battle for one player.</summary>
/// <param name="Score">The change of the player's score.</param>
/// <param name="IsQuick">Whether the player won so quickly that the opponent probably did not fight.</param>
public sealed record Result(string Id, int Score, Team Team, Shared.Protos.Result MatchResult, Reward MatchReward, bool IsQuick)
{
    private const double QuickVictorySeconds = 40;

    /// <summary>Returns the results of all players. Each is only calculated when it is read.</summary>
    /// <param name="seconds">The length of the battle.</param>
    public static IEnumerable<Result> Build(IEnumerable<Player> players, Team winner, double seconds) => players.Select(player =>
    {
        var isQuick = player.Team == winner && seconds < QuickVictorySeconds;
        var reward = (isQuick ? player.QuickReward : null) ?? player.Reward ?? throw new InvalidOperationException($"{player} has no reward.");
        var (result, score) = player.Team == winner ? (Shared.Protos.Result.Won, reward.ScoreWon)
            : player.Team.Opposite() == winner ? (Shared.Protos.Result.Lost, reward.ScoreLost)
            : (Shared.Protos.Result.Draw, 0);
        return new Result(player.Id, score, player.Team, result, reward, isQuick);
    });
}
