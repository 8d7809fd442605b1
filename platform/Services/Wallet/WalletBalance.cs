using Newtonsoft.Json;

namespace Orvalis.Platform.Economy;

/// <summary>The player's balance in each currency.</summary>
public sealed class WalletBalance
{
    public IReadOnlyDictionary<string, WalletCurrency> Currencies { get; init; } = new Dictionary<string, WalletCurrency>();

    /// <summary>Creates a copy that later changes do not affect.</summary>
    internal WalletBalance Copy() => new()
    {
        Currencies = Currencies.ToDictionary(
            static currency => currency.Key,
            static currency => new WalletCurrency { Type = currency.Value.Type, Amount = currency.Value.Amount, Metadata = currency.Value.Metadata }),
    };
}

public sealed class WalletCurrency
{
    public string Type { get; init; } = "";

    [JsonProperty]
    public long Amount { get; internal set; }

    public IReadOnlyDictionary<string, CurrencyMetadata> Metadata { get; init; } = new Dictionary<string, CurrencyMetadata>();
}

public sealed record CurrencyMetadata
{
    public IReadOnlyDictionary<string, string> PropertyMap { get; init; } = new Dictionary<string, string>();
}
