using Taloran.Shared.Game.Networking.Net;

namespace Taloran.Shared.Game.Networking;

/// <summary>The content of a numbered message.</summary>
public interface INetworkMessage
{
    void Serialize(NetworkWriter writer);

    void Deserialize(NetworkReader reader);
}
