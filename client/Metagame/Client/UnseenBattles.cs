using System.Text;
using Engine;
using Engine.Services;
using Logging;
using Newtonsoft.Json;

namespace Taloran.Client.Metagame.Client;

/// <summary>
/// The battles whose results the player has not seen yet. They are stored in files so that they survive a crash. A running game
/// keeps its files locked so that another window does not report battles that are still being fought in this one.
/// </summary>
public sealed class UnseenBattles : IDisposable
{
    private const string LogTag = "UnseenBattles";

    // How long a battle is kept at most. Battles that never began get no result and would otherwise stay on the disk forever.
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

    /// <summary>The instance of the current host.</summary>
    public static UnseenBattles Instance => EngineHost.Current!.Service(static host => new UnseenBattles(host));

    /// <summary>Adds a battle. Call this when it begins, or as soon as it can begin without the player.</summary>
    public void Add(Battle battle)
    {
        FileStream? file = null;
        LogErrors(() =>
        {
            Directory.CreateDirectory(_folder);
            file = Lock(Path.Combine(_folder, $"{Guid.NewGuid():n}.json"), FileMode.CreateNew);
            Save(battle, file);
        });
        _battles.Add((battle, file));
    }

    /// <summary>Records that the player gave up a battle by closing the game.</summary>
    public void MarkForfeited(string id)
    {
        var index = _battles.FindIndex(entry => entry.Battle.Id == id);
        if (index < 0)
            return;
        var (battle, file) = (_battles[index].Battle with { IsForfeited = true }, _battles[index].File);
        _battles[index] = (battle, file);
        if (file != null)
            LogErrors(() => Save(battle, file));
    }

    /// <summary>Removes a battle whose result the player has seen, or that did not take place.</summary>
    public void Remove(string id)
    {
        foreach (var (_, file) in _battles.Where(entry => entry.Battle.Id == id))
        {
            if (file == null)
                continue;
            // Closing the file can fail if the disk is full.
            LogErrors(file.Dispose);
            LogErrors(() => File.Delete(file.Name));
        }
        _battles.RemoveAll(entry => entry.Battle.Id == id);
    }

    /// <summary>Returns the battles of one player.</summary>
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

    private static void Save(Battle battle, FileStream file)
    {
        file.Position = 0;
        file.Write(Encoding.UTF8.GetBytes(JsonConvert.SerializeObject(battle)));
        file.SetLength(file.Position);
        file.Flush(flushToDisk: true);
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
            // Not fatal: players can fight even if the disk is full, and locked files belong to another window.
            Logger.LogInfo(LogTag, error.Message);
        }
    }

    /// <param name="Player">The id of the player.</param>
    /// <param name="Id">The id in the servers' battle log.</param>
    /// <param name="Bot">
    /// The name of the bot, or null for a battle on a server. Battles against bots run on this device, so they have no result if the
    /// game crashes.
    /// </param>
    /// <param name="IsForfeited">Whether the player gave up by closing the game.</param>
    public sealed record Battle(string Player, string Id, string? Bot, bool IsForfeited = false);
}
