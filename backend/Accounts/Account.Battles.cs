using Google.Protobuf;
using Taloran.Shared.Protos;
using Taloran.Shared.Rules;

namespace Taloran.Backend.Accounts;

public sealed partial class Account
{
    // In seconds, of which the search may take ten. The fastest victory over a bot that "benchmarks -- scripts" finds takes 52.
    private const int ShortestVictory = 40;

    /// <summary>Promises a battle against a bot, whose result may come later. It takes the place of one that was promised before.</summary>
    /// <param name="searchedAt">When the player began to look for a battle, in seconds since 1970.</param>
    public OfflineMatchPush BeginBotBattle(Profile opponent, long searchedAt)
    {
        // Who plays on two devices, or never heard of the first battle, may win either of them.
        if (_record.PendingBattle.IsEmpty)
            _record.PendingSince = searchedAt;
        var battle = new OfflineMatchPush { Profile = Profile, Opponent = opponent, Reward = RollReward() };
        _record.PendingBattle = battle.ToByteString();
        return battle;
    }

    /// <summary>The promised battle, which is then over. Refuses victories that nobody can win so soon.</summary>
    public OfflineMatchPush EndBotBattle(Result result)
    {
        if (_record.PendingBattle.IsEmpty)
            throw Refusal.Conflict("no battle was given");
        // The machine's clock may have been set back since; nobody loses a victory by that.
        if (result == Result.Won && _now - _record.PendingSince is >= 0 and < ShortestVictory)
            throw Refusal.Conflict("nobody wins so soon");
        var battle = OfflineMatchPush.Parser.ParseFrom(_record.PendingBattle);
        _record.PendingBattle = ByteString.Empty;
        return battle;
    }

    /// <summary>What the next battle will bring.</summary>
    public Reward RollReward() => _economy.RollBattle(_random, Player.Score);

    /// <summary>Applies a battle's result, and answers by how much the score has changed.</summary>
    public int Finish(Result result, Reward reward)
    {
        var before = (Player.Score, Arena: _economy.GetArena(Stats.MaxScore));
        Stats.GamesPlayed++;
        if (result == Result.Won)
        {
            Stats.Victories++;
            Player.Score += reward.ScoreWon;
            Earn(Currencies.Soft, reward.Soft);
            if (reward.Chest is { } chest)
                AddChest(ChestCategories.Match, chest.Type, chest.Arena);
            _chests.CountVictory(_now + Tolerance);
        }
        else if (result == Result.Lost)
        {
            Player.Score = Math.Max(0, Player.Score + reward.ScoreLost);
        }
        Stats.MaxScore = Math.Max(Stats.MaxScore, Player.Score);
        if (Arena > before.Arena)
            OfferArenaPack();
        return Player.Score - before.Score;
    }
}
