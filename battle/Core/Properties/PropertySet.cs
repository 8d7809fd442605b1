using Taloran.Shared.Game.Networking.Net;
using Taloran.Shared.Game.Networking.Net.Serializer;

namespace Taloran.Shared.Game.Core;

/// <summary>The replicated properties of an entity, in the order in which they are sent, with a dirty bit for each.</summary>
public sealed class PropertySet
{
    private readonly Property[] _properties;
    private readonly IReadOnlyList<PropertyMetadata> _metadata;

    /// <summary>Binds the properties in an object's fields to a timeline.</summary>
    public PropertySet(object owner, ITimeline timeline, bool readOnly)
    {
        Timeline = timeline;
        ReadOnly = readOnly;
        _metadata = PropertyMetadata.Filter(owner.GetType());
        _properties = new Property[_metadata.Count];
        for (var i = 0; i < _properties.Length; i++)
        {
            _properties[i] = _metadata[i].GetProperty(owner);
            _properties[i].Bind(this, 1u << i);
        }
    }

    public ITimeline Timeline { get; }

    /// <summary>Whether only replication can change the properties. Direct writes are then ignored.</summary>
    public bool ReadOnly { get; }

    /// <summary>The bits of the properties that have changed since the bits were last cleared.</summary>
    public uint Dirty { get; private set; }

    /// <summary>Whether the entity has been destroyed. Its pending events are then dropped.</summary>
    public bool Closed { get; private set; }

    public int Count => _properties.Length;

    private uint AllBits => uint.MaxValue >> (32 - Count);

    public Property this[int index] => _properties[index];

    /// <summary>Clears the given dirty bits. Call this after sending the properties.</summary>
    public void ClearDirty(uint mask) => Dirty &= ~mask;

    /// <summary>
    /// Copies the changed properties, or all of them, to the same entity in a presentation. Converts them to the given team's point
    /// of view.
    /// </summary>
    public void Replicate(PropertySet target, Team team, bool all = false)
    {
        var remaining = all ? AllBits : Dirty;
        Dirty = 0;
        for (; remaining != 0; remaining &= remaining - 1)
        {
            var index = int.TrailingZeroCount((int)remaining);
            _properties[index].Replicate(target[index], _metadata[index].Mirror, team);
        }
    }

    /// <summary>Delta compression: writes a mask of the changed properties, followed by their values.</summary>
    /// <param name="all">Whether to write all properties, even if they have not changed.</param>
    public void Serialize(NetworkWriter writer, bool all)
    {
        var mask = all ? AllBits : Dirty;
        writer.WritePackedUInt32(mask);
        for (; mask != 0; mask &= mask - 1)
        {
            var index = int.TrailingZeroCount((int)mask);
            _properties[index].Write(writer, GetSerializer(index));
        }
    }

    /// <summary>Records the values that the server sent for a tick. Converts them to the given team's point of view.</summary>
    public void Deserialize(NetworkReader reader, Team team, int tick)
    {
        var mask = reader.ReadPackedUInt32();
        ArgumentOutOfRangeException.ThrowIfNotEqual(mask & ~AllBits, 0u, nameof(mask));
        for (; mask != 0; mask &= mask - 1)
        {
            var index = int.TrailingZeroCount((int)mask);
            _properties[index].Read(reader, GetSerializer(index), _metadata[index].Mirror, team, tick);
        }
    }

    public void Close() => Closed = true;

    private IPropertySerializer GetSerializer(int index) => _metadata[index].Serializer
        ?? throw new InvalidOperationException($"'{_metadata[index].Name}' has no serialiser.");

    internal void MarkDirty(uint mask) => Dirty |= mask;
}
