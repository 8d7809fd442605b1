namespace Taloran.Shared.Game.Networking;

/// <summary>Names the serialiser of a replicated property whose type has none of its own.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class NetworkSerializerAttribute(Type serializer) : Attribute
{
    public Type Serializer { get; } = serializer;
}
