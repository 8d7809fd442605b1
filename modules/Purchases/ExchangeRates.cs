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

    /// <summary>The table without rates that make no sense; those currencies keep the ones they had.</summary>
    public ExchangeRates Mend(IReadOnlyDictionary<string, float> former) => new()
    {
        Timestamp = Timestamp,
        Rates = [.. (Rates ?? []).OfType<Rate>().Select(rate => rate.IsUsable ? rate : rate with { Value = former.GetValueOrDefault(rate.CurrencyCode ?? "") }).Where(static rate => rate.IsUsable)],
    };

    /// <param name="CurrencyCode">The currency's code of three letters.</param>
    /// <param name="Value">How much of it one US dollar buys.</param>
    public sealed record Rate([property: JsonProperty("currencyCode")] string CurrencyCode, [property: JsonProperty("rate")] float Value)
    {
        [JsonIgnore]
        public bool IsUsable => !string.IsNullOrEmpty(CurrencyCode) && Value > 0 && float.IsFinite(Value);
    }
}
