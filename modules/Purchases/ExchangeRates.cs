using Newtonsoft.Json;

namespace Qel.Modules;

/// <summary>A table of exchange rates, as the server sends it.</summary>
public sealed class ExchangeRates
{
    /// <summary>Increases with each new table.</summary>
    [JsonProperty("timestamp")]
    public int Timestamp { get; init; }

    [JsonProperty("rates")]
    public Rate[] Rates { get; init; } = [];

    /// <summary>
    /// Returns a copy of the table in which each invalid rate is replaced with the previous one, or left out if there is none.
    /// </summary>
    public ExchangeRates Mend(IReadOnlyDictionary<string, float> former) => new()
    {
        Timestamp = Timestamp,
        Rates =
        [
            .. (Rates ?? [])
                .OfType<Rate>()
                .Select(rate => rate.IsUsable ? rate : rate with { Value = former.GetValueOrDefault(rate.CurrencyCode ?? "") })
                .Where(static rate => rate.IsUsable),
        ],
    };

    /// <param name="CurrencyCode">The currency's three-letter code.</param>
    /// <param name="Value">The amount of the currency that equals one US dollar.</param>
    public sealed record Rate([property: JsonProperty("currencyCode")] string CurrencyCode, [property: JsonProperty("rate")] float Value)
    {
        [JsonIgnore]
        public bool IsUsable => !string.IsNullOrEmpty(CurrencyCode) && Value > 0 && float.IsFinite(Value);
    }
}
