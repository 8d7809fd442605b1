using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Config;
using Taloran.Client.Metagame.Model;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Protos;
using Chest = Taloran.Client.Metagame.Model.Chest;
using Reward = Taloran.Shared.Game.Model.Reward;

namespace Taloran.Client.Metagame.Client;

/// <summary>
/// Adds the result of each battle to the player's account, exactly once and in the servers' order. Normally, this happens as soon as
/// the battle is decided. If this device did not see the end of the battle, it happens when the servers report the result.
/// </summary>
public sealed class BattleResultProcessor
{
    private readonly CacheCollection _caches;
    private readonly ChestConfig _chestConfig;
    private readonly AccountConnection _connection;
    private readonly Queue<MatchBookedPush> _pushes = [];

    // The value of AccountConnection.Generation when the latest battle began, or null if the account was being loaded.
    private int? _generation;
    private bool _isUndecided;

    public BattleResultProcessor(MetagameClient client, CacheCollection caches, ChestConfig chestConfig, AccountConnection connection)
    {
        (_caches, _chestConfig, _connection) = (caches, chestConfig, connection);
        client.Subscribe(Pushes.MatchBooked, push =>
        {
            _pushes.Enqueue(push);
            ProcessPushes();
        });
        connection.PhaseChanged += _ => ProcessPushes();
    }

    /// <summary>Raised after adding the result of a battle whose end this device did not see.</summary>
    public event Action? MissedBattleAdded;

    /// <summary>Whether there is no room for the chest of the latest battle.</summary>
    public bool ChestsFull { get; private set; }

    private PlayerCache Player => _caches.PlayerCache;

    /// <summary>Call this when a battle has begun.</summary>
    public void BeginBattle() => (_generation, _isUndecided) = (_connection.Phase == ConnectionPhase.SigningIn ? null : _connection.Generation, true);

    /// <summary>Call this before a battle begins. Adds its result as soon as both the result and the reward are known.</summary>
    public void BeginBattle(IGameplay gameplay)
    {
        GameplayResult? result = null;
        (Reward? Value, bool Known) reward = default;
        gameplay.OnStart += BeginBattle;
        gameplay.OnFinished += end =>
        {
            result = end;
            EndWhenKnown();
        };
        gameplay.OnReward += end =>
        {
            reward = (end, true);
            EndWhenKnown();
        };

        void EndWhenKnown()
        {
            if (result is { } known && reward.Known)
                EndBattle(gameplay.Id, known, reward.Value, isReportedByServer: gameplay is RemoteGameplay);
        }
    }

    /// <summary>Adds the result of a battle that has just ended.</summary>
    /// <param name="isReportedByServer">Whether a battle server reports the result too. Otherwise, the account servers only get it from this device.</param>
    public void EndBattle(string id, GameplayResult result, Reward? reward, bool isReportedByServer)
    {
        _isUndecided = false;
        // Adds earlier battles first because each chest takes the first free slot.
        ProcessPushes(stopAt: id);
        ChestsFull = _caches.ChestCache.AreMatchSlotsFull;
        // If the account was loaded again during the battle, it may already include the result. If it does not, the servers will still
        // report it.
        if (!Player.HasBattle(id) && (!isReportedByServer || _connection.Generation == _generation))
            Apply(id, result, reward);
        ProcessPushes();
    }

    /// <summary>Call this when the player leaves the battle. If its result is still unknown, the servers will report it.</summary>
    public void LeaveBattle()
    {
        _isUndecided = false;
        ProcessPushes();
    }

    /// <summary>Returns the chest of a reward, or null if there is none or no room for it.</summary>
    public Chest? FindChest(Reward reward) =>
        ChestsFull || string.IsNullOrEmpty(reward.ChestType) ? null : _chestConfig.GetChest(reward.ChestType, Math.Max(1, reward.ChestArena));

    /// <param name="stopAt">Stops before the report of the battle with this id and leaves it in the queue. If null, processes all reports.</param>
    private void ProcessPushes(string? stopAt = null)
    {
        // Reports can arrive before the account is loaded, or before the battle on the screen has ended.
        if (!_connection.IsLoaded || _isUndecided)
            return;
        while (_pushes.TryPeek(out var push) && push.MatchId != stopAt)
        {
            _pushes.Dequeue();
            if (Player.HasBattle(push.MatchId, push.GamesPlayed))
                continue;
            var result = push.Result.AsGameplayResult();
            Apply(push.MatchId, result, push.Reward?.GetFor(result));
            MissedBattleAdded?.Invoke();
        }
    }

    private void Apply(string id, GameplayResult result, Reward? reward)
    {
        Player.AddMatchResult(result, id);
        if (result == GameplayResult.Victory)
            _caches.ChestCache.IncrementVictoryCount();
        if (reward == null)
            return;
        if (reward.Score != 0)
            Player.AddReward(reward);
        if (reward.SoftCurrency > 0)
            Player.AddSoft(reward.SoftCurrency);
        if (!string.IsNullOrEmpty(reward.ChestType))
            _caches.ChestCache.AddChest(reward.ChestType, reward.ChestArena, ChestSlot.ChestCategory.Match);
    }
}
