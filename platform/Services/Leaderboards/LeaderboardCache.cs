using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using Newtonsoft.Json.Serialization;
using Orvalis.Platform.Persistence;

namespace Orvalis.Platform.Leaderboards;

/// <summary>Caches the last response to each query in one file. Entries that are older than half a day are deleted when the game starts.</summary>
internal sealed class LeaderboardCache
{
    private const int TtlHours = 12;

    private readonly FilePersistency _file;
    private readonly TimeProvider _clock;
    private readonly Dictionary<int, Entry> _entries;

    public LeaderboardCache(FilePersistency file, IPlatformMetrics metrics, TimeProvider clock)
    {
        _file = file;
        _clock = clock;
        var valid = metrics.CreateCounter("orvalis.platform.sdk.leaderboards.cache_hits_valid", "Leaderboards SDK valid cache hits");
        var expired = metrics.CreateCounter("orvalis.platform.sdk.leaderboards.cache_hits_expired", "Leaderboards SDK expired cache hits");
        _entries = file.Read<Dictionary<int, Entry>>() ?? [];
        foreach (var (key, entry) in _entries)
        {
            var isOld = entry.WriteTime < Now.AddHours(-TtlHours);
            (isOld ? expired : valid).Add(1);
            if (isOld)
                _entries.Remove(key);
        }
        // Saves without the expired entries, which would otherwise be counted again at the next start.
        file.Write(_entries);
    }

    private DateTime Now => _clock.GetUtcNow().UtcDateTime;

    /// <exception cref="IOException">The response could not be saved for the next start.</exception>
    public void Set<T>(string query, Entity<T>[] entities)
    {
        _entries[Hash(query)] = new Entry(Now, JArray.FromObject(entities, PlatformJson.Writer));
        if (!_file.Write(_entries))
            throw new IOException("Could not save the cache for leaderboards.");
    }

    /// <summary>Returns the last response. Null if there is none, or if another version of the game stored it in a different format.</summary>
    public Entity<T>[]? Find<T>(string query)
    {
        try
        {
            return _entries.GetValueOrDefault(Hash(query))?.Entities.ToObject<Entity<T>[]>(PlatformJson.Writer);
        }
        catch (JsonException)
        {
            return null;
        }
    }

    /// <summary>Returns a hash that is stable across runs of the game, unlike <see cref="string.GetHashCode()"/>.</summary>
    internal static int Hash(string text)
    {
        var (even, odd) = (5381, 5381);
        for (var i = 0; i < text.Length; i += 2)
        {
            even = (even * 33) ^ text[i];
            if (i + 1 < text.Length)
                odd = (odd * 33) ^ text[i + 1];
        }
        return even + (odd * 1566083941);
    }

    [JsonObject(NamingStrategyType = typeof(DefaultNamingStrategy))]
    private sealed record Entry(DateTime WriteTime, JArray Entities);
}
