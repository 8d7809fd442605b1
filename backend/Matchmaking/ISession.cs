using Google.Protobuf;
using Taloran.Shared.Protos;

namespace Taloran.Backend.Metagame;

/// <summary>The line to one player's device.</summary>
public interface ISession
{
    /// <summary>The player who signed in over this line, or null.</summary>
    string? Account { get; set; }

    /// <summary>The address of this machine under which the device knows it.</summary>
    string Host { get; }

    /// <summary>Counts something new that is kept for ever; refuses it to an address from which too much of it comes.</summary>
    void Make(string kind);

    /// <summary>Sends something that nobody asked for.</summary>
    void Push(string route, IMessage message);

    void Push<T>(MetagamePush<T> push, T message) where T : IMessage<T>, new() => Push(push.Name, message);
}
