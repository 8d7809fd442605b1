using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Config;
using Taloran.Client.Metagame.Model;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Protos;
using Chest = Taloran.Client.Metagame.Model.Chest;
using Reward = Taloran.Shared.Game.Model.Reward;

namespace Taloran.Client.Metagame.Client;

/// <summary>
/// Books what the player's battles bring exactly once: in the moment in which they are decided, or when the servers tell
/// of one whose end was not seen here. Screens only show it, whenever they get there.
/// </summary>
public sealed class BattleBook
{
    private readonly CacheCollection _caches;
    private readonly ChestConfig _chestConfig;
    private readonly AccountLine _line;
    private readonly List<MatchBookedPush> _news = [];
    private int _games;
    private int _generation;
    private bool _isUndecided;

    public BattleBook(MetagameClient client, CacheCollection caches, ChestConfig chestConfig, AccountLine line)
    {
        (_caches, _chestConfig, _line) = (caches, chestConfig, line);
        client.Subscribe(Pushes.MatchBooked, news =>
        {
            _news.Add(news);
            HearNews();
        });
        line.Changed += _ => HearNews();
    }

    /// <summary>Raised when a battle was booked whose end was not seen here.</summary>
    public event Action? Heard;

    /// <summary>Whether the battle's chest finds no place; none can become free while the player fights.</summary>
    public bool ChestsFull { get; private set; }

    private PlayerCache Player => _caches.PlayerCache;

    /// <summary>Notes that a battle begins.</summary>
    public void Open() => (_games, _generation, ChestsFull) = (Player.GamesPlayed, _line.Generation, _caches.ChestCache.AreMatchSlotsFull);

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
                Close(gameplay.Id, known, reward.Value);
        }
    }

    /// <summary>Books a battle that has just ended.</summary>
    public void Close(string id, GameplayResult result, Reward? reward)
    {
        // Idempotent: the servers heard of it first, and a load has brought all of it.
        if (_line.Generation == _generation || Player.GamesPlayed <= _games)
            Book(id, result, reward);
        Leave();
    }

    /// <summary>Notes that the player leaves the battle. What it brings and was not told here, the servers tell when they know it.</summary>
    public void Leave()
    {
        _isUndecided = false;
        HearNews();
    }

    /// <summary>The chest that a reward brings, or null when there is none or no place for it.</summary>
    public Chest? FindChest(Reward reward) =>
        ChestsFull || string.IsNullOrEmpty(reward.ChestType) ? null : _chestConfig.GetChest(reward.ChestType, Math.Max(1, reward.ChestArena));

    private void HearNews()
    {
        // News may overtake the account that is being loaded, or the end of the battle on the screen.
        if (!_line.IsLoaded || _isUndecided)
            return;
        foreach (var news in _news.Where(news => !Player.HasBattle(news.MatchId, news.GamesPlayed)).ToList())
        {
            var result = news.Result.AsGameplayResult();
            Book(news.MatchId, result, news.Reward?.GetFor(result));
            Heard?.Invoke();
        }
        _news.Clear();
    }

    private void Book(string id, GameplayResult result, Reward? reward)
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
