namespace Taloran.Backend.Battles;

/// <summary>The pool of battle servers that wait for a battle, as they report it themselves, and who fights on the others.</summary>
/// <param name="clock">Measures how long battles wait for a server.</param>
public sealed class ReadyRooms(TimeProvider? clock = null)
{
    private const int Tries = 20;

    // On a slow machine a new server takes its time, and two people who have met would rather wait than fight bots.
    private const int TriesWhileOneStarts = 100;

    private static readonly TimeSpan TimeBetweenTries = TimeSpan.FromSeconds(0.1);

    // In milliseconds. Nobody may have heard that a server was lost.
    private const long MaxBattleMilliseconds = 5 * 60_000;

    private readonly Lock _lock = new();
    private readonly List<Room> _rooms = [];
    private readonly List<Fighter> _fighters = [];

    // Servers that are being asked to take a battle, and what they have reported meanwhile.
    private readonly Dictionary<string, Room?> _asked = [];

    /// <summary>Begins another server, asked on any thread whenever a battle finds none; answers whether one is starting.</summary>
    public Func<bool>? Start { private get; set; }

    /// <summary>Notes that a server waits for a battle.</summary>
    public void Add(Room room)
    {
        lock (_lock)
        {
            // A stale report: the server may have sent it before it heard of its battle.
            if (_asked.ContainsKey(room.Id))
            {
                _asked[room.Id] = room;
                return;
            }
            Remove(room.Id);
            _rooms.Add(room);
        }
    }

    /// <summary>Notes what a server that was taken has answered.</summary>
    /// <param name="battle">The id of the battle that it has accepted, or null.</param>
    public void Settle(string id, string? battle)
    {
        lock (_lock)
        {
            _asked.Remove(id, out var report);
            if (battle != null)
            {
                foreach (var fighter in _fighters.Where(fighter => fighter.Room == id))
                    fighter.Battle = battle;
                return;
            }
            Remove(id);
            if (report != null)
                _rooms.Add(report);
        }
    }

    /// <summary>Notes that a server still waits that was asked in vain, unless more is known of it by now.</summary>
    public void Return(Room room)
    {
        lock (_lock)
        {
            if (!_asked.ContainsKey(room.Id) && !_rooms.Exists(known => known.Id == room.Id) && !_fighters.Exists(fighter => fighter.Room == room.Id))
                _rooms.Add(room);
        }
    }

    /// <summary>Notes that a server is gone.</summary>
    public void Remove(string id)
    {
        lock (_lock)
        {
            Occupy(id);
            Release(id);
        }
    }

    /// <summary>Notes that a server's battle is over or lost.</summary>
    public void Release(string id)
    {
        lock (_lock)
            _fighters.RemoveAll(fighter => fighter.Room == id);
    }

    /// <summary>Notes that a server has got a battle.</summary>
    public void Occupy(string id)
    {
        lock (_lock)
            _rooms.RemoveAll(room => room.Id == id);
    }

    /// <summary>Notes that a battle is over for some of its players. Those who fight in another one by now stay there: results come again, also hours later.</summary>
    public void Release(string battle, IEnumerable<string> players)
    {
        lock (_lock)
            _fighters.RemoveAll(fighter => fighter.Battle == battle && players.Contains(fighter.Player));
    }

    /// <summary>How many servers were taken for a player and are not free again.</summary>
    public int CountBattles(string player)
    {
        lock (_lock)
        {
            _fighters.RemoveAll(static fighter => Environment.TickCount64 - fighter.Since > MaxBattleMilliseconds);
            return _fighters.Count(fighter => fighter.Player == player);
        }
    }

    /// <summary>
    /// Reserves the server that has waited longest; null when none gets free soon. Every reservation has to be settled.
    /// </summary>
    /// <param name="players">Who will fight there.</param>
    public async Task<Room?> Take(params string[] players)
    {
        for (var (tries, isStarting) = (0, false); tries < (isStarting ? TriesWhileOneStarts : Tries); tries++)
        {
            lock (_lock)
            {
                if (_rooms.FirstOrDefault() is { } room)
                {
                    _rooms.RemoveAt(0);
                    _asked[room.Id] = null;
                    _fighters.AddRange(players.Select(player => new Fighter(player, room.Id, Environment.TickCount64)));
                    return room;
                }
            }
            isStarting = Start?.Invoke() == true;
            await Task.Delay(TimeBetweenTries, clock ?? TimeProvider.System);
        }
        return null;
    }

    /// <summary>Reserves all servers that wait.</summary>
    public Room[] TakeAll()
    {
        lock (_lock)
        {
            Room[] all = [.. _rooms];
            _rooms.Clear();
            return all;
        }
    }

    /// <param name="Id">The server's name among the others.</param>
    /// <param name="Host">Where players connect to, as a name and a port; without a name it is the machine that they already know.</param>
    public sealed record Room(string Id, string Host);

    private sealed record Fighter(string Player, string Room, long Since)
    {
        public string? Battle { get; set; }
    }
}
