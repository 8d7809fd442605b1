using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Factory;

/// <summary>Opens the rooms in which battles take place.</summary>
public sealed class RoomFactory(GameData data)
{
    /// <summary>A room whose battle takes its actions from this process.</summary>
    public IRoom CreateLocalRoom() => new Room(data);
}
