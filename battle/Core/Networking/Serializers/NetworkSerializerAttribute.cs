namespace Taloran.Shared.Game.Networking;

/// <summary>Sets the serialiser of a replicated property, for types without a suitable default serialiser.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class NetworkSerializerAttribute(Type serializer) : Attribute
{
    public Type Serializer { get; } = serializer;
}
