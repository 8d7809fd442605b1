using System.Collections;
using System.Reflection;
using Newtonsoft.Json;
using Newtonsoft.Json.Serialization;

namespace Engine.Services;

/// <summary>
/// JSON contracts that reject null where the declaration of a record does not allow it. In a dictionary, such entries are skipped instead.
/// </summary>
public class StrictContractResolver : DefaultContractResolver
{
    protected override JsonObjectContract CreateObjectContract(Type objectType)
    {
        var contract = base.CreateObjectContract(objectType);
        var constructors = contract.CreatorParameters.Count == 0 ? [] : objectType.GetConstructors();
        var parameters = constructors.SelectMany(static constructor => constructor.GetParameters()).ToLookup(static parameter => parameter.Name);
        foreach (var property in contract.Properties.Concat(contract.CreatorParameters))
        {
            if (objectType.GetProperty(property.UnderlyingName!) is not { } declared)
                continue;
            var type = new NullabilityInfoContext().Create(declared);
            if (parameters[property.UnderlyingName].FirstOrDefault() is { } parameter)
            {
                if (parameter is { HasDefaultValue: true, DefaultValue: { } value })
                    (property.DefaultValue, property.DefaultValueHandling) = (value, DefaultValueHandling.Populate);
                else if (!parameter.HasDefaultValue && IsNeverNull(type))
                    property.Required = Required.Always;
            }
            if ((type.ElementType ?? type.GenericTypeArguments.LastOrDefault()) is not { } entry || !IsNeverNull(entry))
                continue;
            if (NonNullDictionaryConverter.Supports(declared.PropertyType))
                property.Converter ??= new NonNullDictionaryConverter();
            else
                property.ItemConverter = new NonNullConverter();
        }
        return contract;
    }

    private static bool IsNeverNull(NullabilityInfo type) => type is { ReadState: NullabilityState.NotNull, Type.IsValueType: false };

    /// <summary>Reads a dictionary and skips entries that are null.</summary>
    private sealed class NonNullDictionaryConverter : JsonConverter
    {
        public override bool CanWrite => false;

        public static bool Supports(Type type) =>
            type.GenericTypeArguments.Length == 2
            && GetConcreteType(type) is var kind
            && type.IsAssignableFrom(kind)
            && typeof(IDictionary).IsAssignableFrom(kind)
            && kind.GetConstructor([]) != null;

        public override bool CanConvert(Type objectType) => Supports(objectType);

        public override object? ReadJson(JsonReader reader, Type objectType, object? existingValue, JsonSerializer serializer)
        {
            var read = (IDictionary?)serializer.Deserialize(reader, GetConcreteType(objectType));
            foreach (var key in read?.Keys.Cast<object>().Where(key => read[key] == null).ToArray() ?? [])
                read!.Remove(key);
            // Fills the dictionary that the record already has instead of replacing it. The property may have no setter, or the dictionary
            // may have a special comparer.
            if (read == null || existingValue is not IDictionary { IsReadOnly: false } own)
                return read;
            foreach (DictionaryEntry entry in read)
                own[entry.Key] = entry.Value;
            return own;
        }

        public override void WriteJson(JsonWriter writer, object? value, JsonSerializer serializer) => throw new NotSupportedException();

        private static Type GetConcreteType(Type type) => type.IsInterface ? typeof(Dictionary<,>).MakeGenericType(type.GenericTypeArguments) : type;
    }

    /// <summary>Reads an entry of a collection. Throws an exception if it is null.</summary>
    protected sealed class NonNullConverter : JsonConverter
    {
        public override bool CanWrite => false;

        public override bool CanConvert(Type objectType) => true;

        public override object ReadJson(JsonReader reader, Type objectType, object? existingValue, JsonSerializer serializer) =>
            serializer.Deserialize(reader, objectType) ?? throw new JsonSerializationException($"An entry is missing at '{reader.Path}'.");

        public override void WriteJson(JsonWriter writer, object? value, JsonSerializer serializer) => throw new NotSupportedException();
    }
}
