using Google.Protobuf;
using Taloran.Shared.Protos;
using Taloran.Shared.Rules;

namespace Taloran.Backend.Accounts;

public sealed partial class Account
{
    /// <summary>Promises a battle against a bot, whose result may come later.</summary>
    public OfflineMatchPush BeginBotBattle(Profile opponent)
    {
        var battle = new OfflineMatchPush { Profile = Profile, Opponent = opponent, Reward = RollReward() };
        _record.PendingBattle = battle.ToByteString();
        return battle;
    }

    /// <summary>The promised battle, which is then over.</summary>
    public OfflineMatchPush EndBotBattle()
    {
        if (_record.PendingBattle.IsEmpty)
            throw Refusal.Conflict("no battle was given");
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
            Earn(Currency.Soft, reward.Soft);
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
