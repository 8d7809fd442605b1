/*
 * Finds a serialiser for a type known only at run time. The static constructor fills the table
 * before its first use, GetSerializer adds enumerations on demand, and MapSerializer replaces or
 * adds entries. ArraySerializer takes its element serialiser from here.
 */
using System.Collections.Concurrent;
using Logging;
using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Networking.Net.Serializer;

/// <summary>The default serialisers by type, for properties without a <see cref="NetworkSerializerAttribute"/>.</summary>
public static class Serializers
{
    private const string LogTag = "Serializers";

    /// <summary>
    /// Concurrent, because lookups can also add entries.
    /// </summary>
    private static readonly ConcurrentDictionary<Type, IPropertySerializer> DefaultSerializers = new();

    static Serializers()
    {
        Map(new Vector3Serializer());
        Map(new Vector2Serializer());
        Map(new BoolSerializer());
        Map(new ByteSerializer());
        Map(new ShortSerializer());
        Map(new IntSerializer());
        Map(new UIntSerializer());
        Map(new LongSerializer());
        Map(new ULongSerializer());
        Map(new FloatSerializer());
        Map(new DoubleSerializer());
        // Reference types have no Nullable form, so they bypass Map.
        MapSerializer(typeof(string), new StringSerializer());
        MapSerializer(typeof(byte[]), new BytesSerializer());
        // IsEnum is false for a nullable enumeration, so GetSerializer cannot create this one on
        // demand.
        MapSerializer(typeof(IngameMessage?), new NullableSerializer<IngameMessage>(new EnumSerializer<IngameMessage>()));

        // Registers a value type together with its nullable form, which puts a boolean before the
        // value.
        static void Map<T>(BaseSerializer<T> serializer) where T : struct
        {
            MapSerializer(typeof(T), serializer);
            MapSerializer(typeof(T?), new NullableSerializer<T>(serializer));
        }
    }

    /// <summary>Returns the default serialiser of a type, or null if there is none.</summary>
    public static IPropertySerializer? GetSerializer(Type type)
    {
        if (DefaultSerializers.TryGetValue(type, out var serializer))
            return serializer;
        // Builds EnumSerializer for the exact type by reflection and keeps it, so later lookups
        // return the stored instance.
        if (type.IsEnum)
            return DefaultSerializers.GetOrAdd(type, static t => (IPropertySerializer)Activator.CreateInstance(typeof(EnumSerializer<>).MakeGenericType(t))!);
        Logger.LogWarn(LogTag, $"Failed to find default serializer for type {type.Name}.");
        return null;
    }

    /// <summary>Sets the default serialiser of a type.</summary>
    public static IPropertySerializer MapSerializer(Type type, IPropertySerializer serializer) => DefaultSerializers[type] = serializer;
}
