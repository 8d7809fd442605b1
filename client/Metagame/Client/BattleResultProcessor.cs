using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Config;
using Taloran.Client.Metagame.Model;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Protos;
using Chest = Taloran.Client.Metagame.Model.Chest;
using Reward = Taloran.Shared.Game.Model.Reward;

namespace Taloran.Client.Metagame.Client;

/// <summary>
/// Books what the player's battles bring exactly once and in the servers' order: in the moment in which they are decided, or
/// when the servers tell of one whose end was not seen here. Screens only show it, whenever they get there.
/// </summary>
public sealed class BattleResultProcessor
{
    private readonly CacheCollection _caches;
    private readonly ChestConfig _chestConfig;
    private readonly AccountConnection _connection;
    private readonly Queue<MatchBookedPush> _pushes = [];

    // Which account the latest battle has begun with; null for one that was still being read and may bring that battle.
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

    /// <summary>Raised when a battle was booked whose end was not seen here.</summary>
    public event Action? MissedBattleAdded;

    /// <summary>Whether the chest of the latest battle finds no place.</summary>
    public bool ChestsFull { get; private set; }

    private PlayerCache Player => _caches.PlayerCache;

    /// <summary>Notes that a battle has begun.</summary>
    public void BeginBattle() => (_generation, _isUndecided) = (_connection.Phase == ConnectionPhase.SigningIn ? null : _connection.Generation, true);

    /// <summary>Notes a battle that will begin, and books it as soon as its result and its reward are known, in whichever order they come.</summary>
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

    /// <summary>Books a battle that has just ended.</summary>
    /// <param name="isReportedByServer">Whether the servers hear of it from elsewhere, and tell; else they only know it from this device.</param>
    public void EndBattle(string id, GameplayResult result, Reward? reward, bool isReportedByServer)
    {
        _isUndecided = false;
        // Earlier battles first, as each chest takes the first free place.
        ProcessPushes(stopAt: id);
        ChestsFull = _caches.ChestCache.AreMatchSlotsFull;
        // An account that was read since the beginning may have a battle that was reported. If it has not, the news still comes.
        if (!Player.HasBattle(id) && (!isReportedByServer || _connection.Generation == _generation))
            Apply(id, result, reward);
        ProcessPushes();
    }

    /// <summary>Notes that the player leaves the battle. What it brings and was not told here, the servers tell when they know it.</summary>
    public void LeaveBattle()
    {
        _isUndecided = false;
        ProcessPushes();
    }

    /// <summary>The chest that a reward brings, or null when there is none or no place for it.</summary>
    public Chest? FindChest(Reward reward) =>
        ChestsFull || string.IsNullOrEmpty(reward.ChestType) ? null : _chestConfig.GetChest(reward.ChestType, Math.Max(1, reward.ChestArena));

    /// <param name="stopAt">The battle at whose news to stop.</param>
    private void ProcessPushes(string? stopAt = null)
    {
        // News may overtake the account that is being loaded, or the end of the battle on the screen.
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
