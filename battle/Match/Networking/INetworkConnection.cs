using System.Net;
using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Game.Networking;

/// <summary>The server's connection to one player.</summary>
public interface INetworkConnection
{
    bool Connected { get; }

    /// <summary>Where the player is.</summary>
    IPAddress Address { get; }

    /// <summary>Whether nothing has been received from the player for so long that the connection is probably lost.</summary>
    bool Silent { get; }

    /// <summary>Lifts the time-out for players without a side: this one may wait as long as it takes.</summary>
    void DisableTimeout();

    /// <summary>Makes the player a side of the battle, who from now on receives all of it; fails when either is taken.</summary>
    void Bind(Team team);

    /// <summary>The player's side; fails before it is bound.</summary>
    Team GetTeam();

    /// <summary>Sends a message, which may consist of its type alone; false when it could not be sent.</summary>
    bool Send(NetworkMessageType type, INetworkMessage? message = null);

    void Disconnect();
}
