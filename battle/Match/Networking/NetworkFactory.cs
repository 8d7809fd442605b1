using Engine.Content;
using Taloran.Shared.Game.Networking.Net;
using Taloran.Shared.Game.Networking.Transport;
using Taloran.Shared.Game.Presentation;

namespace Taloran.Shared.Game.Networking;

/// <summary>Makes the two ends of a battle's network.</summary>
/// <param name="clockTemplate">Makes the clock that the players follow.</param>
/// <param name="createTransport">Makes what carries the messages; UDP unless told otherwise.</param>
public sealed class NetworkFactory(Template clockTemplate, Func<ITransport>? createTransport = null)
{
    /// <summary>A player's connection to a server.</summary>
    /// <param name="host">The name or address of the server.</param>
    /// <param name="port">The server's port.</param>
    /// <param name="worldFunc">Gives what shows the battle.</param>
    public NetClient CreateClient(string host, int port, Func<IPresentationWorld?> worldFunc) =>
        new(CreateTransport(), host, port, clockTemplate, worldFunc);

    public NetServer CreateServer(int port) => new(CreateTransport(), port, clockTemplate);

    private ITransport CreateTransport() => createTransport?.Invoke() ?? new UdpTransport();
}
