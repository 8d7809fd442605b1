using System.Net;
using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Game.Networking;

/// <summary>The server's connection to one player.</summary>
public interface INetworkConnection
{
    bool Connected { get; }

    /// <summary>The player's IP address.</summary>
    IPAddress Address { get; }

    /// <summary>Whether nothing has been received from the player for so long that the connection is probably lost.</summary>
    bool Silent { get; }

    /// <summary>Disables the timeout that applies until the player has a team. The player can then wait indefinitely.</summary>
    void DisableTimeout();

    /// <summary>
    /// Assigns a team to the player, without checking whether they belong to it. From now on, they receive everything that happens
    /// in the battle. Throws if the player already has a team, or if the team has another player who is not <see cref="Silent"/>.
    /// </summary>
    void Bind(Team team);

    /// <summary>Returns the player's team. Throws if they have none yet.</summary>
    Team GetTeam();

    /// <summary>
    /// Sends a message of the given type. If <paramref name="message"/> is null, only the type is sent. Returns false if the
    /// connection has ended.
    /// </summary>
    bool Send(NetworkMessageType type, INetworkMessage? message = null);

    void Disconnect();
}
