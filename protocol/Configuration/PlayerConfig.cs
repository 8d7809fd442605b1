using Newtonsoft.Json.Linq;
using Taloran.Shared.Util;

namespace Taloran.Client.Metagame.Config;

/// <summary>The progress of players: arenas by score, and levels by experience.</summary>
public sealed class PlayerConfig
{
    private int[] _xpToReachLevel = [];

    /// <summary>The arenas, starting from number 1.</summary>
    public IReadOnlyList<ArenaData> Arenas { get; private set; } = [];

    public int NumberOfArenas => Arenas.Count;

    public int MaxDeckSize { get; private set; }

    public int MaxNameChanges { get; private set; }

    public void UpdateConfig(JObject player, JArray arenas)
    {
        var maxNameChanges = player.GetWithDefault("maxNameChanges", 1);
        var maxDeckSize = player.GetWithDefault("maxDeckSize", 6);
        int[] levels = [.. player.GetWithDefault<JObject[]>("levels", []).Select(level => level.Get<int>("experience"))];
        Arenas = [.. arenas.Cast<JObject>().Select((arena, i) => new ArenaData(i + 1, arena.Get<int>("score"), arena.Get<string[]>("unlocks")!))];
        (MaxNameChanges, MaxDeckSize, _xpToReachLevel) = (maxNameChanges, maxDeckSize, levels);
    }

    /// <summary>Returns the arena with the given number, or null. The first arena is 1.</summary>
    public ArenaData? GetArenaData(int arena) => arena >= 1 && arena <= Arenas.Count ? Arenas[arena - 1] : null;

    /// <summary>Returns the cards that chests can contain in an arena.</summary>
    public IEnumerable<string> GetCards(int arena) => Arenas.Take(arena).SelectMany(static data => data.CardsUnlocked);

    /// <summary>Returns the number of the highest arena for a score, or -1 if there is none.</summary>
    public int GetArenaByScore(int score) => Arenas.LastOrDefault(arena => arena.MinScore <= score)?.Number ?? -1;

    /// <summary>
    /// Returns the level for a player's total experience. At the highest level, <see cref="PlayerLevelStatus.XpToNextLevel"/> is 0.
    /// </summary>
    public PlayerLevelStatus GetPlayerLevel(int totalExperience)
    {
        var left = totalExperience;
        for (var level = 0; level < _xpToReachLevel.Length; level++)
        {
            if (left < _xpToReachLevel[level])
                return new PlayerLevelStatus(level, left, _xpToReachLevel[level]);
            left -= _xpToReachLevel[level];
        }
        return new PlayerLevelStatus(_xpToReachLevel.Length, left, 0);
    }
}

/// <summary>The requirements of an arena, and what it unlocks.</summary>
/// <param name="CardsUnlocked">The cards that chests can contain from this arena on.</param>
public sealed record ArenaData(int Number, int MinScore, IReadOnlyList<string> CardsUnlocked);

public readonly record struct PlayerLevelStatus(int CurrentLevel, int XpRemaining, int XpToNextLevel);
