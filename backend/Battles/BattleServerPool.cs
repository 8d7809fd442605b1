namespace Taloran.Backend.Battles;

/// <summary>
/// The pool of battle servers that are ready for a battle, according to their own reports. Also tracks which players are on servers
/// that are reserved or busy.
/// </summary>
/// <param name="clock">Measures how long battles wait for a server.</param>
public sealed class BattleServerPool(TimeProvider? clock = null)
{
    private const int MaxTries = 20;

    // Used while another server is starting, which can take a while. Two matched players would rather wait than fight bots.
    private const int MaxTriesDuringStart = 100;

    private static readonly TimeSpan RetryDelay = TimeSpan.FromSeconds(0.1);

    // After this time, players no longer count as being in a battle, because its server may have been lost without notice.
    private const long MaxBattleMilliseconds = 5 * 60_000;

    private readonly Lock _lock = new();
    private readonly List<Server> _readyServers = [];
    private readonly List<Assignment> _assignments = [];

    // Servers that are reserved for a battle, and the report that each has sent since then, if any.
    private readonly Dictionary<string, Server?> _reservations = [];

    /// <summary>
    /// Starts another server if possible. Returns whether one is starting. Called on any thread while there is no server for a
    /// battle.
    /// </summary>
    public Func<bool>? StartServer { private get; set; }

    /// <summary>Adds a server that is ready for a battle.</summary>
    public void AddReady(Server server)
    {
        lock (_lock)
        {
            // This report may be out of date: the server may have sent it before it received its battle.
            if (_reservations.ContainsKey(server.Id))
            {
                _reservations[server.Id] = server;
                return;
            }
            Remove(server.Id);
            _readyServers.Add(server);
        }
    }

    /// <summary>Ends a reservation once it is known whether the server has accepted the battle.</summary>
    /// <param name="battle">The id of the battle that the server has accepted, or null.</param>
    public void CompleteReservation(string id, string? battle)
    {
        lock (_lock)
        {
            _reservations.Remove(id, out var report);
            if (battle != null)
            {
                foreach (var assignment in _assignments.Where(assignment => assignment.ServerId == id))
                    assignment.BattleId = battle;
                return;
            }
            Remove(id);
            if (report != null)
                _readyServers.Add(report);
        }
    }

    /// <summary>Puts a server that could not be reached back into the pool, unless there is newer information about it.</summary>
    public void Return(Server server)
    {
        lock (_lock)
        {
            if (!_reservations.ContainsKey(server.Id)
                && !_readyServers.Exists(known => known.Id == server.Id)
                && !_assignments.Exists(assignment => assignment.ServerId == server.Id))
                _readyServers.Add(server);
        }
    }

    /// <summary>Removes a server from the pool and releases its players.</summary>
    public void Remove(string id)
    {
        lock (_lock)
        {
            MarkOccupied(id);
            Release(id);
        }
    }

    /// <summary>Releases all players of a server.</summary>
    public void Release(string id)
    {
        lock (_lock)
            _assignments.RemoveAll(assignment => assignment.ServerId == id);
    }

    /// <summary>Removes a server from the pool because it has received a battle.</summary>
    public void MarkOccupied(string id)
    {
        lock (_lock)
            _readyServers.RemoveAll(server => server.Id == id);
    }

    /// <summary>
    /// Releases players from this battle only. Its result can arrive again hours later, when they are in other battles.
    /// </summary>
    public void Release(string battle, IEnumerable<string> players)
    {
        lock (_lock)
            _assignments.RemoveAll(assignment => assignment.BattleId == battle && players.Contains(assignment.Player));
    }

    /// <summary>Whether any player of this battle has not been released yet.</summary>
    public bool HasPlayers(string battle)
    {
        lock (_lock)
            return _assignments.Exists(assignment => assignment.BattleId == battle);
    }

    /// <summary>Returns how many of a player's battles are being set up or may still be running.</summary>
    public int CountBattles(string player)
    {
        lock (_lock)
        {
            _assignments.RemoveAll(static assignment => Environment.TickCount64 - assignment.Since > MaxBattleMilliseconds);
            return _assignments.Count(assignment => assignment.Player == player);
        }
    }

    /// <summary>
    /// Reserves a server that is ready. Returns null if none becomes ready in time. Always call
    /// <see cref="CompleteReservation"/> for the returned server.
    /// </summary>
    /// <param name="players">The players who will fight there.</param>
    public async Task<Server?> Reserve(params string[] players)
    {
        for (var (tries, isStarting) = (0, false); tries < (isStarting ? MaxTriesDuringStart : MaxTries); tries++)
        {
            lock (_lock)
            {
                if (_readyServers.FirstOrDefault() is { } server)
                {
                    _readyServers.RemoveAt(0);
                    _reservations[server.Id] = null;
                    _assignments.AddRange(players.Select(player => new Assignment(player, server.Id, Environment.TickCount64)));
                    return server;
                }
            }
            isStarting = StartServer?.Invoke() == true;
            await Task.Delay(RetryDelay, clock ?? TimeProvider.System);
        }
        return null;
    }

    /// <summary>Removes all servers from the pool and returns them.</summary>
    public Server[] RemoveAll()
    {
        lock (_lock)
        {
            Server[] all = [.. _readyServers];
            _readyServers.Clear();
            return all;
        }
    }

    /// <param name="Id">The server's id in the cluster.</param>
    /// <param name="Host">The address for players (host:port, or only :port for this computer).</param>
    public sealed record Server(string Id, string Host);

    private sealed record Assignment(string Player, string ServerId, long Since)
    {
        public string? BattleId { get; set; }
    }
}
