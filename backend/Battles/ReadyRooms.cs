namespace Taloran.Backend.Battles;

/// <summary>The battle servers that wait for a battle, as they report it themselves.</summary>
public sealed class ReadyRooms
{
    private const int Tries = 20;
    private const int MillisecondsBetweenTries = 100;

    private readonly Lock _lock = new();
    private readonly List<Room> _rooms = [];

    /// <summary>Raised on any thread when a battle finds no server, until one is there.</summary>
    public event Action? Missing;

    /// <summary>Notes that a server waits for a battle.</summary>
    public void Add(Room room)
    {
        lock (_lock)
        {
            Remove(room.Id);
            _rooms.Add(room);
        }
    }

    public void Remove(string id)
    {
        lock (_lock)
            _rooms.RemoveAll(room => room.Id == id);
    }

    /// <summary>Gives the server that has waited longest, and to nobody else; null when none gets free soon.</summary>
    public async Task<Room?> Take()
    {
        for (var tries = 0; tries < Tries; tries++)
        {
            lock (_lock)
            {
                if (_rooms.FirstOrDefault() is { } room)
                {
                    _rooms.RemoveAt(0);
                    return room;
                }
            }
            Missing?.Invoke();
            await Task.Delay(MillisecondsBetweenTries);
        }
        return null;
    }

    /// <param name="Id">The server's name among the others.</param>
    /// <param name="Host">Where players connect to, as a name and a port; without a name it is the machine that they already know.</param>
    public sealed record Room(string Id, string Host);
}
