using System.Collections.Concurrent;
using System.Reflection;
using Taloran.Shared.Game.Networking;
using Taloran.Shared.Game.Networking.Net.Serializer;

namespace Taloran.Shared.Game.Core;

/// <summary>Marks a <see cref="Property"/> field as replicated.</summary>
/// <param name="mirror">The type that converts the value for the Visitor team. If null, the value is the same for both teams.</param>
[AttributeUsage(AttributeTargets.Field)]
public sealed class SyncPropertyAttribute(Type? mirror = null) : Attribute
{
    public Type? Mirror { get; } = mirror;
}

/// <summary>Metadata of a replicated field in an entity class.</summary>
public sealed class PropertyMetadata
{
    private static readonly ConcurrentDictionary<Type, IReadOnlyList<PropertyMetadata>> Cache = new();

    private PropertyMetadata(FieldInfo field)
    {
        Field = field;
        Name = field.Name.TrimStart('_');
        if (field.GetCustomAttribute<SyncPropertyAttribute>()!.Mirror is { } mirror)
            Mirror = (IPropertyMirror)Activator.CreateInstance(mirror)!;
        Serializer = field.GetCustomAttribute<NetworkSerializerAttribute>() is { } named
            ? (IPropertySerializer)Activator.CreateInstance(named.Serializer)!
            : Serializers.GetSerializer(GetValueType(field.FieldType));
    }

    public FieldInfo Field { get; }

    public string Name { get; }

    public IPropertyMirror? Mirror { get; }

    /// <summary>The serialiser for the value, or null if there is none for its type.</summary>
    public IPropertySerializer? Serializer { get; }

    /// <summary>
    /// Returns the replicated fields of a class, followed by those of its base classes, each in the order of declaration. Both ends of a
    /// connection rely on this order: a property's index is its bit in network messages.
    /// </summary>
    public static IReadOnlyList<PropertyMetadata> Filter(Type type) => Cache.GetOrAdd(type, static t => Collect(t));

    internal Property GetProperty(object owner) => (Property)Field.GetValue(owner)!;

    private static Type GetValueType(Type? type)
    {
        while (!type!.IsGenericType || type.GetGenericTypeDefinition() != typeof(Property<>))
            type = type.BaseType;
        return type.GenericTypeArguments[0];
    }

    private static List<PropertyMetadata> Collect(Type type)
    {
        var found = new List<PropertyMetadata>();
        for (var level = type; level != null; level = level.BaseType)
        {
            found.AddRange(level
                .GetFields(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly)
                .Where(static field => field.IsDefined(typeof(SyncPropertyAttribute)))
                .OrderBy(static field => field.MetadataToken)
                .Select(static field => new PropertyMetadata(field)));
        }
        return found;
    }
}
