using Newtonsoft.Json;

namespace Qel.Modules;

/// <summary>A table of exchange rates, as the service writes it.</summary>
public sealed class ExchangeRates
{
    /// <summary>Grows with each new table.</summary>
    [JsonProperty("timestamp")]
    public int Timestamp { get; init; }

    [JsonProperty("rates")]
    public Rate[] Rates { get; init; } = [];

    /// <summary>Whether every currency has its rate; an incomplete table replaces no other.</summary>
    [JsonIgnore]
    public bool IsWhole => Rates is { Length: > 0 } && Array.TrueForAll(Rates, static rate => rate is { IsUsable: true });

    /// <param name="CurrencyCode">The currency's code of three letters.</param>
    /// <param name="Value">How much of it one US dollar buys.</param>
    public sealed record Rate([property: JsonProperty("currencyCode")] string CurrencyCode, [property: JsonProperty("rate")] float Value)
    {
        [JsonIgnore]
        public bool IsUsable => !string.IsNullOrEmpty(CurrencyCode) && Value > 0 && float.IsFinite(Value);
    }
}
