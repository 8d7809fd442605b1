/*
 * Offers serialisers in an untyped form, for callers that know a type only at run time, and a
 * typed form, which avoids boxing. BaseSerializer forwards the untyped calls to the typed methods
 * that subclasses implement.
 */
namespace Taloran.Shared.Game.Networking.Net.Serializer;

/// <summary>Serialises values of one type.</summary>
public interface IPropertySerializer
{
    void Serialize(NetworkWriter writer, object value);

    object Deserialize(NetworkReader reader);
}

public interface IPropertySerializer<T> : IPropertySerializer
{
    void Serialize(NetworkWriter writer, T value);

    new T Deserialize(NetworkReader reader);
}

public abstract class BaseSerializer<T> : IPropertySerializer<T>
{
    public abstract void Serialize(NetworkWriter writer, T value);

    public abstract T Deserialize(NetworkReader reader);

    /// <summary>
    /// Throws if the value cannot be cast to T.
    /// </summary>
    void IPropertySerializer.Serialize(NetworkWriter writer, object value) => Serialize(writer, (T)value);

    object IPropertySerializer.Deserialize(NetworkReader reader) => Deserialize(reader)!;
}
