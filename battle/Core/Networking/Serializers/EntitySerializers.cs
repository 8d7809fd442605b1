/*
 * Defines how battle-specific values are sent: vectors rounded to a fixed grid, resources, and
 * arrays of these. Rounding happens only on writing, so the reader needs no knowledge of the grid.
 */
using System.Numerics;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Networking.Net;
using Taloran.Shared.Game.Networking.Net.Serializer;

namespace Taloran.Shared.Game.Entities.Serializers;

/// <summary>
/// Quantisation: rounds positions and directions so that fewer bytes change from one message to the next. The difference is too small
/// to see.
/// </summary>
public abstract class QuantizedSerializer(float stepsPerUnit) : Vector3Serializer
{
    /// <summary>
    /// Rounds each component to the nearest multiple of 1 / stepsPerUnit. With 256 steps, 0.3
    /// becomes 77 / 256 = 0.30078125.
    /// </summary>
    public override void Serialize(NetworkWriter writer, Vector3 value) => base.Serialize(writer, Vector3.Round(value * stepsPerUnit) / stepsPerUnit);
}

public sealed class PositionSerializer() : QuantizedSerializer(1024);

public sealed class DirectionSerializer() : QuantizedSerializer(256);

public sealed class PositionArraySerializer() : ArraySerializer<Vector3>(new PositionSerializer());

public sealed class DirectionArraySerializer() : ArraySerializer<Vector3>(new DirectionSerializer());

public sealed class ResourceTypeArraySerializer : ArraySerializer<ResourceType>;

public sealed class ResourceSerializer : BaseSerializer<Resource>
{
    public override void Serialize(NetworkWriter writer, Resource value)
    {
        // The signed 16-bit type keeps None (-1) intact. Deserialize must read the type before the
        // amount.
        writer.WriteInt16((short)value.Type);
        writer.WriteInt32(value.Amount);
    }

    public override Resource Deserialize(NetworkReader reader) => new((ResourceType)reader.ReadInt16(), reader.ReadInt32());
}
