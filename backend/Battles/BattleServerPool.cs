namespace Taloran.Backend.Battles;

/// <summary>The pool of battle servers that wait for a battle, as they report it themselves, and who fights on the others.</summary>
/// <param name="clock">Measures how long battles wait for a server.</param>
public sealed class BattleServerPool(TimeProvider? clock = null)
{
    private const int MaxTries = 20;

    // On a slow machine a new server takes its time, and two people who have met would rather wait than fight bots.
    private const int MaxTriesDuringStart = 100;

    private static readonly TimeSpan RetryDelay = TimeSpan.FromSeconds(0.1);

    // In milliseconds. Nobody may have heard that a server was lost.
    private const long MaxBattleMilliseconds = 5 * 60_000;

    private readonly Lock _lock = new();
    private readonly List<Server> _readyServers = [];
    private readonly List<Assignment> _assignments = [];

    // Servers that are being asked to take a battle, and what they have reported meanwhile.
    private readonly Dictionary<string, Server?> _reservations = [];

    /// <summary>Begins another server, asked on any thread whenever a battle finds none; answers whether one is starting.</summary>
    public Func<bool>? StartServer { private get; set; }

    /// <summary>Notes that a server waits for a battle.</summary>
    public void AddReady(Server server)
    {
        lock (_lock)
        {
            // A stale report: the server may have sent it before it heard of its battle.
            if (_reservations.ContainsKey(server.Id))
            {
                _reservations[server.Id] = server;
                return;
            }
            Remove(server.Id);
            _readyServers.Add(server);
        }
    }

    /// <summary>Notes what a server that was taken has answered.</summary>
    /// <param name="battle">The id of the battle that it has accepted, or null.</param>
    public void CompleteReservation(string id, string? battle)
    {
        lock (_lock)
        {
            _reservations.Remove(id, out var report);
            if (battle != null)
            {
                foreach (var assignment in _assignments.Where(assignment => assignment.Room == id))
                    assignment.BattleId = battle;
                return;
            }
            Remove(id);
            if (report != null)
                _readyServers.Add(report);
        }
    }

    /// <summary>Notes that a server still waits that was asked in vain, unless more is known of it by now.</summary>
    public void Return(Server server)
    {
        lock (_lock)
        {
            if (!_reservations.ContainsKey(server.Id) && !_readyServers.Exists(known => known.Id == server.Id) && !_assignments.Exists(assignment => assignment.Room == server.Id))
                _readyServers.Add(server);
        }
    }

    /// <summary>Notes that a server is gone.</summary>
    public void Remove(string id)
    {
        lock (_lock)
        {
            MarkOccupied(id);
            Release(id);
        }
    }

    /// <summary>Notes that a server's battle is over or lost.</summary>
    public void Release(string id)
    {
        lock (_lock)
            _assignments.RemoveAll(assignment => assignment.Room == id);
    }

    /// <summary>Notes that a server has got a battle.</summary>
    public void MarkOccupied(string id)
    {
        lock (_lock)
            _readyServers.RemoveAll(server => server.Id == id);
    }

    /// <summary>Notes that a battle is over for some of its players. Those who fight in another one by now stay there: results come again, also hours later.</summary>
    public void Release(string battle, IEnumerable<string> players)
    {
        lock (_lock)
            _assignments.RemoveAll(assignment => assignment.BattleId == battle && players.Contains(assignment.Player));
    }

    /// <summary>How many servers were taken for a player and are not free again.</summary>
    public int CountBattles(string player)
    {
        lock (_lock)
        {
            _assignments.RemoveAll(static assignment => Environment.TickCount64 - assignment.Since > MaxBattleMilliseconds);
            return _assignments.Count(assignment => assignment.Player == player);
        }
    }

    /// <summary>
    /// Reserves the server that has waited longest; null when none gets free soon. Every reservation has to be settled.
    /// </summary>
    /// <param name="players">Who will fight there.</param>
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

    /// <summary>Reserves all servers that wait.</summary>
    public Server[] RemoveAll()
    {
        lock (_lock)
        {
            Server[] all = [.. _readyServers];
            _readyServers.Clear();
            return all;
        }
    }

    /// <param name="Id">The server's name among the others.</param>
    /// <param name="Host">Where players connect to, as a name and a port; without a name it is the machine that they already know.</param>
    public sealed record Server(string Id, string Host);

    private sealed record Assignment(string Player, string Room, long Since)
    {
        public string? BattleId { get; set; }
    }
}
