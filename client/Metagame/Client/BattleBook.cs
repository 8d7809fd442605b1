using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Config;
using Taloran.Client.Metagame.Model;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Metagame.Client;

/// <summary>
/// Books what the player's battles bring exactly once, in the moment in which they are decided. Screens only show it,
/// whenever they get there.
/// </summary>
public sealed class BattleBook(CacheCollection caches, ChestConfig chestConfig, AccountLine line)
{
    private int _games;
    private int _generation;
    private bool _isUndecided;
    private bool _missedOne;

    /// <summary>Whether the battle's chest finds no place; none can become free while the player fights.</summary>
    public bool ChestsFull { get; private set; }

    private PlayerCache Player => caches.PlayerCache;

    /// <summary>Notes that a battle begins.</summary>
    public void Open() => (_games, _generation, ChestsFull) = (Player.GamesPlayed, line.Generation, caches.ChestCache.AreMatchSlotsFull);

    /// <summary>Notes that a battle begins, and books it as soon as its result and its reward are known, in whichever order they come.</summary>
    public void Open(IGameplay gameplay)
    {
        Open();
        GameplayResult? result = null;
        (Reward? Value, bool Known) reward = default;
        gameplay.OnStart += () => _isUndecided = true;
        gameplay.OnFinished += end =>
        {
            result = end;
            CloseWhenKnown();
        };
        gameplay.OnReward += end =>
        {
            reward = (end, true);
            CloseWhenKnown();
        };

        void CloseWhenKnown()
        {
            if (result is { } known && reward.Known)
                Close(known, reward.Value);
        }
    }

    /// <summary>Books a battle that has just ended.</summary>
    public void Close(GameplayResult result, Reward? reward)
    {
        _isUndecided = false;
        // Idempotent: the servers heard of it first, and a load has brought all of it.
        if (line.Generation != _generation && Player.GamesPlayed > _games)
            return;
        Player.AddMatchResult(result);
        if (result == GameplayResult.Victory)
            caches.ChestCache.IncrementVictoryCount();
        if (reward == null)
            return;
        if (reward.Score != 0)
            Player.AddReward(reward);
        if (reward.SoftCurrency > 0)
            Player.AddSoft(reward.SoftCurrency);
        if (!string.IsNullOrEmpty(reward.ChestType))
            caches.ChestCache.AddChest(reward.ChestType, reward.ChestArena, ChestSlot.ChestCategory.Match);
    }

    /// <summary>Notes that the player leaves the battle. What it brings and was not told here, only the servers know.</summary>
    public void Leave()
    {
        // Also after the next battle: the other player may have fought on alone, but hardly for longer.
        if (_isUndecided || _missedOne)
            line.Reload();
        (_missedOne, _isUndecided) = (_isUndecided, false);
    }

    /// <summary>The chest that a reward brings, or null when there is none or no place for it.</summary>
    public Chest? FindChest(Reward reward) =>
        ChestsFull || string.IsNullOrEmpty(reward.ChestType) ? null : chestConfig.GetChest(reward.ChestType, Math.Max(1, reward.ChestArena));
}
