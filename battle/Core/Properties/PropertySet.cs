using Taloran.Shared.Game.Networking.Net;
using Taloran.Shared.Game.Networking.Net.Serializer;

namespace Taloran.Shared.Game.Core;

/// <summary>The replicated properties of one entity in the order in which they travel, with a dirty bit for each.</summary>
public sealed class PropertySet
{
    private readonly Property[] _properties;
    private readonly IReadOnlyList<PropertyMetadata> _metadata;

    /// <summary>Binds the properties that an object holds in its fields to a timeline.</summary>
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

    /// <summary>Whether only replication fills the properties: their own writes are ignored.</summary>
    public bool ReadOnly { get; }

    /// <summary>Dirty bits: the properties that changed since they were last cleared.</summary>
    public uint Dirty { get; private set; }

    /// <summary>Whether the entity is gone, so that no event of it may follow.</summary>
    public bool Closed { get; private set; }

    public int Count => _properties.Length;

    private uint AllBits => uint.MaxValue >> (32 - Count);

    public Property this[int index] => _properties[index];

    /// <summary>Marks properties as taken over.</summary>
    public void ClearDirty(uint mask) => Dirty &= ~mask;

    /// <summary>
    /// Copies all changed properties, or all of them, into the read-only twins of a presentation, as the player of
    /// the given side sees them.
    /// </summary>
    public void Replicate(PropertySet target, Team side, bool all = false)
    {
        var remaining = all ? AllBits : Dirty;
        Dirty = 0;
        for (; remaining != 0; remaining &= remaining - 1)
        {
            var index = int.TrailingZeroCount((int)remaining);
            _properties[index].Replicate(target[index], _metadata[index].Mirror, side);
        }
    }

    /// <summary>Delta compression: writes a mask of the properties that follow and then their values, either those that changed or all.</summary>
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

    /// <summary>Records values that another program sent at a tick, as the player of the given side sees them.</summary>
    public void Deserialize(NetworkReader reader, Team side, int tick)
    {
        var mask = reader.ReadPackedUInt32();
        ArgumentOutOfRangeException.ThrowIfNotEqual(mask & ~AllBits, 0u, nameof(mask));
        for (; mask != 0; mask &= mask - 1)
        {
            var index = int.TrailingZeroCount((int)mask);
            _properties[index].Read(reader, GetSerializer(index), _metadata[index].Mirror, side, tick);
        }
    }

    public void Close() => Closed = true;

    private IPropertySerializer GetSerializer(int index) => _metadata[index].Serializer
        ?? throw new InvalidOperationException($"Values of '{_metadata[index].Name}' cannot be sent.");

    internal void MarkDirty(uint mask) => Dirty |= mask;
}
