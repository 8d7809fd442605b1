using Taloran.Shared.Game.Networking.Net;

namespace Taloran.Shared.Game.Networking;

/// <summary>The content of a message, without its type.</summary>
public interface INetworkMessage
{
    void Serialize(NetworkWriter writer);

    void Deserialize(NetworkReader reader);
}
