using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Networking;
using Taloran.Shared.Game.Networking.Net;

namespace Taloran.Shared.Game.Factory;

/// <summary>Creates the rooms in which battles run.</summary>
public sealed class RoomFactory(GameData data)
{
    /// <summary>Creates a room for a battle that is played within this process.</summary>
    public IRoom CreateLocalRoom() => new Room(data);

    /// <summary>Creates a room for a battle that is played over the network.</summary>
    /// <param name="enableCheats">Whether to accept the cheats that let developers end the battle.</param>
    public IRoom CreateRemoteRoom(INetworkServer server, bool enableCheats)
    {
        var room = new Room(data);
        new RemoteSpawner(server, room.Simulation).Listen();
        var listener = new RemoteActionListener(server, room.Simulation.ActionQueue, room.ActionFactory, enableCheats);
        listener.Listen();
        room.OnStopped += listener.Dispose;
        return room;
    }
}
