using Engine.Content;
using Taloran.Shared.Game.Networking.Net;
using Taloran.Shared.Game.Networking.Transport;
using Taloran.Shared.Game.Presentation;

namespace Taloran.Shared.Game.Networking;

/// <summary>Creates clients and servers for battles over a network.</summary>
/// <param name="clockTemplate">The template of the clock that players follow.</param>
/// <param name="createTransport">Creates the transport for the messages. The default is UDP.</param>
public sealed class NetworkFactory(Template clockTemplate, Func<ITransport>? createTransport = null)
{
    /// <summary>Creates a player's connection to a server.</summary>
    /// <param name="host">The name or address of the server.</param>
    /// <param name="worldFunc">Returns the world that displays the battle.</param>
    public NetClient CreateClient(string host, int port, Func<IPresentationWorld?> worldFunc) =>
        new(CreateTransport(), host, port, clockTemplate, worldFunc);

    public NetServer CreateServer(int port) => new(CreateTransport(), port, clockTemplate);

    private ITransport CreateTransport() => createTransport?.Invoke() ?? new UdpTransport();
}
