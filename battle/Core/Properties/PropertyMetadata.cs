using System.Collections.Concurrent;
using System.Reflection;
using Taloran.Shared.Game.Networking;
using Taloran.Shared.Game.Networking.Net.Serializer;

namespace Taloran.Shared.Game.Core;

/// <summary>Marks a field that holds a <see cref="Property"/> as replicated.</summary>
/// <param name="mirror">The converter that shows the value to the Visitor side; without one it travels as it is.</param>
[AttributeUsage(AttributeTargets.Field)]
public sealed class SyncPropertyAttribute(Type? mirror = null) : Attribute
{
    public Type? Mirror { get; } = mirror;
}

/// <summary>What is known of one replicated field of an entity class.</summary>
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

    /// <summary>How the value travels; null when its type cannot.</summary>
    public IPropertySerializer? Serializer { get; }

    /// <summary>
    /// The replicated fields of a class, its own before those of its bases, each class in the order of declaration.
    /// Both ends of a battle rely on this order: the place in the list is the property's bit on the wire.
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
