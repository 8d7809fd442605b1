using Google.Protobuf;
using Taloran.Backend.Accounts;
using Taloran.Shared.Protos;

namespace Taloran.Backend.Metagame;

/// <summary>The connection to one player's device.</summary>
public interface ISession
{
    /// <summary>The player who signed in over this connection, or null.</summary>
    string? Account { get; set; }

    /// <summary>How the device's game differs from what is here.</summary>
    DeviceContent Content { get; set; }

    /// <summary>The address of this machine at which the device has arrived. Behind a router devices know another one.</summary>
    string Host { get; }

    /// <summary>From where the device comes. Many players can share an address.</summary>
    string Address { get; }

    /// <summary>At whose cost the ledger works for the device.</summary>
    Share Share { get; }

    /// <summary>Rate limit: counts something of which there is only so much for all; false when too much of it goes to one address.</summary>
    bool TryMake(string kind);

    /// <summary>Pushes a message that nobody asked for.</summary>
    void Push(string route, IMessage message);

    void Push<T>(MetagamePush<T> push, T message) where T : IMessage<T>, new() => Push(push.Name, message);
}
