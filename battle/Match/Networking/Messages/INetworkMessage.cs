using Taloran.Shared.Game.Networking.Net;

namespace Taloran.Shared.Game.Networking;

/// <summary>What a numbered message says.</summary>
public interface INetworkMessage
{
    void Serialize(NetworkWriter writer);

    void Deserialize(NetworkReader reader);
}
