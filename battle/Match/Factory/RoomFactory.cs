using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Networking;
using Taloran.Shared.Game.Networking.Net;

namespace Taloran.Shared.Game.Factory;

/// <summary>Opens the rooms in which battles take place.</summary>
public sealed class RoomFactory(GameData data)
{
    /// <summary>A room whose battle takes its actions from this process.</summary>
    public IRoom CreateLocalRoom() => new Room(data);

    /// <summary>A room whose battle is played over a server.</summary>
    /// <param name="enableCheats">Whether developers may end the battle as they wish.</param>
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
