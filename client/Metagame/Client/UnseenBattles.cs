using System.Text;
using Engine;
using Engine.Services;
using Logging;
using Newtonsoft.Json;

namespace Taloran.Client.Metagame.Client;

/// <summary>
/// The battles whose result the player has not seen yet. Each lies in a file of its own, so a crash forgets
/// none, and a running game keeps a lock on it: another window tells nothing of what is still fought in this one.
/// </summary>
public sealed class UnseenBattles : IDisposable
{
    private const string LogTag = "UnseenBattles";

    // A battle that never began has no result to wait for.
    private static readonly TimeSpan MaxAge = TimeSpan.FromDays(7);

    private readonly string _folder;
    private readonly List<(Battle Battle, FileStream? File)> _battles = [];

    private UnseenBattles(EngineHost host)
    {
        _folder = Path.Combine(host.DataFolder, "battles");
        string[] paths = [];
        LogErrors(() => paths = Directory.Exists(_folder) ? Directory.GetFiles(_folder) : []);
        foreach (var path in paths)
        {
            if (DateTime.UtcNow - File.GetLastWriteTimeUtc(path) > MaxAge)
                LogErrors(() => File.Delete(path));
            else
                LogErrors(() => Load(path));
        }
    }

    /// <summary>Those that this game knows of.</summary>
    public static UnseenBattles Instance => EngineHost.Current!.Service(static host => new UnseenBattles(host));

    /// <summary>Notes that a battle begins.</summary>
    public void Add(Battle battle)
    {
        FileStream? file = null;
        LogErrors(() =>
        {
            Directory.CreateDirectory(_folder);
            file = Lock(Path.Combine(_folder, $"{Guid.NewGuid():n}.json"), FileMode.CreateNew);
            file.Write(Encoding.UTF8.GetBytes(JsonConvert.SerializeObject(battle)));
            file.Flush(flushToDisk: true);
        });
        _battles.Add((battle, file));
    }

    /// <summary>Forgets a battle whose result the player has seen, or that did not take place.</summary>
    public void Remove(string id)
    {
        foreach (var (_, file) in _battles.Where(entry => entry.Battle.Id == id))
        {
            if (file == null)
                continue;
            // Closing it tries once more to write what a full disk has refused.
            LogErrors(file.Dispose);
            LogErrors(() => File.Delete(file.Name));
        }
        _battles.RemoveAll(entry => entry.Battle.Id == id);
    }

    /// <summary>The battles of one player.</summary>
    public IReadOnlyList<Battle> GetBattles(string playerId) => [.. _battles.Select(static entry => entry.Battle).Where(battle => battle.Player == playerId)];

    public void Dispose()
    {
        foreach (var (_, file) in _battles)
            LogErrors(() => file?.Dispose());
    }

    private void Load(string path)
    {
        var file = Lock(path, FileMode.Open);
        Battle? battle = null;
        try
        {
            using var reader = new StreamReader(file, leaveOpen: true);
            battle = TolerantReader.Read<Battle>(reader.ReadToEnd());
        }
        finally
        {
            if (battle != null)
                _battles.Add((battle, file));
            else
                file.Dispose();
        }
    }

    private static FileStream Lock(string path, FileMode mode) => new(path, mode, FileAccess.ReadWrite, FileShare.None);

    private static void LogErrors(Action step)
    {
        try
        {
            step();
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException or JsonException)
        {
            // A full disk keeps nobody from fighting, and another window's battles are its own.
            Logger.LogInfo(LogTag, error.Message);
        }
    }

    /// <param name="Player">Whose battle it is.</param>
    /// <param name="Id">Its id in the servers' log.</param>
    /// <param name="Bot">The opponent of a battle that ends with the game, and then has no result; null for one that goes on without the player.</param>
    public sealed record Battle(string Player, string Id, string? Bot);
}
