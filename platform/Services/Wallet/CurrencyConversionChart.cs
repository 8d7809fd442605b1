using Newtonsoft.Json;

namespace Orvalis.Platform.Economy;

/// <param name="Ratio">The amount of the destination currency that one unit of the source currency buys.</param>
public sealed record CurrencyConversionRate(
    [property: JsonProperty("from")] string SourceCurrency,
    [property: JsonProperty("to")] string DestinationCurrency,
    float Ratio);

/// <summary>Exchange rates between currencies. Each configured rate also applies in the other direction.</summary>
public sealed class CurrencyConversionChart
{
    private readonly Dictionary<string, List<CurrencyConversionRate>> _rates = [];

    public CurrencyConversionChart(IEnumerable<CurrencyConversionRate> rates)
    {
        foreach (var rate in rates.Where(static rate => rate.SourceCurrency != rate.DestinationCurrency))
        {
            Add(rate);
            Add(new CurrencyConversionRate(rate.DestinationCurrency, rate.SourceCurrency, 1 / rate.Ratio));
        }
    }

    /// <summary>The rates by source currency.</summary>
    public IReadOnlyDictionary<string, IReadOnlyList<CurrencyConversionRate>> Rates =>
        _rates.ToDictionary(static entry => entry.Key, static entry => (IReadOnlyList<CurrencyConversionRate>)entry.Value);

    public bool CanConvertCurrency(string source, string destination) => Find(source, destination) != null;

    /// <summary>Returns the price for an amount of the destination currency, rounded up, or null if the source currency cannot buy it.</summary>
    public long? GetPriceForAmount(string source, string destination, long destinationAmount) => Divide(destinationAmount, Find(source, destination));

    /// <summary>
    /// Returns how much of the destination currency the source amount buys, rounded up, or null if the currencies cannot be converted.
    /// </summary>
    public long? GetConversionResult(string source, string destination, long sourceAmount) =>
        CanConvertCurrency(source, destination) ? Divide(sourceAmount, Find(destination, source)) : null;

    private static long? Divide(long amount, double? ratio) =>
        ratio != null && Math.Ceiling(amount / ratio.Value) is > long.MinValue and < long.MaxValue and var result ? (long)result : null;

    private void Add(CurrencyConversionRate rate)
    {
        if (!_rates.TryGetValue(rate.SourceCurrency, out var rates))
            _rates.Add(rate.SourceCurrency, rates = []);
        rates.Add(rate);
    }

    private double? Find(string source, string destination) =>
        _rates.GetValueOrDefault(source)?.Find(rate => rate.DestinationCurrency == destination && rate.Ratio is > 0 and < float.PositiveInfinity)?.Ratio;
}
