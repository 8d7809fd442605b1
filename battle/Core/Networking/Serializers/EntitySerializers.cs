using System.Numerics;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Networking.Net;
using Taloran.Shared.Game.Networking.Net.Serializer;

namespace Taloran.Shared.Game.Entities.Serializers;

public sealed class PositionSerializer : Vector3Serializer;

public sealed class DirectionSerializer : Vector3Serializer;

public sealed class PositionArraySerializer() : ArraySerializer<Vector3>(new PositionSerializer());

public sealed class DirectionArraySerializer() : ArraySerializer<Vector3>(new DirectionSerializer());

public sealed class ResourceTypeArraySerializer : ArraySerializer<ResourceType>;

public sealed class ResourceSerializer : BaseSerializer<Resource>
{
    public override void Serialize(NetworkWriter writer, Resource value)
    {
        writer.WriteInt16((short)value.Type);
        writer.WriteInt32(value.Amount);
    }

    public override Resource Deserialize(NetworkReader reader) => new((ResourceType)reader.ReadInt16(), reader.ReadInt32());
}
