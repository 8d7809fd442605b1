using Newtonsoft.Json.Linq;

namespace Orvalis.Platform.Economy;

/// <summary>Currencies and items that a player receives at the same time.</summary>
public sealed record Content
{
    public IReadOnlyDictionary<string, long> Currencies { get; init; } = new Dictionary<string, long>();

    public IReadOnlyList<Item> Items { get; init; } = [];

    /// <summary>Lets the game recognise content that is delivered a second time.</summary>
    public ContentIdentification? Identification { get; init; }
}

public sealed record ContentIdentification(string? OrderIdentifier, string TransactionIdentifier);

/// <param name="CustomFields">Data that only the game understands.</param>
public sealed record Item(string? ItemInfoId, IReadOnlyDictionary<string, object?>? CustomFields = null)
{
    /// <summary>
    /// Creates an object and sets its properties to the custom fields of the same name, ignoring case. Converts values that
    /// have another type.
    /// </summary>
    public T GetItemAs<T>() where T : new()
    {
        object item = new T();
        foreach (var (name, value) in CustomFields ?? new Dictionary<string, object?>())
        {
            var property = Array.Find(
                typeof(T).GetProperties(),
                property => property.CanWrite && property.Name.Equals(name, StringComparison.OrdinalIgnoreCase));
            property?.SetValue(
                item,
                value == null || property.PropertyType.IsInstanceOfType(value) ? value : JToken.FromObject(value).ToObject(property.PropertyType));
        }
        return (T)item;
    }
}

/// <summary>Gives items to the player. The platform itself does not call this.</summary>
public interface IItemGiver
{
    void Give(IReadOnlyList<Item> items);
}

/// <summary>An amount of one of the game's currencies.</summary>
public sealed record Currency(string Type, long Amount)
{
    public override string ToString() => $"Currency {{ Type: {Type}, Amount: {Amount} }}";
}

/// <summary>A conversion: an amount of one currency, and the amount of another that it buys.</summary>
public sealed record ConversionPair(Currency Source, Currency Target)
{
    public override string ToString() => $"{Source.Amount}({Source.Type}) -> {Target.Amount}({Target.Type})";
}
