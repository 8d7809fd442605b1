namespace Orvalis.Platform.Economy;

/// <summary>Adapter: lets players pay with their wallet in the store.</summary>
internal sealed class WalletStoreAdapter(Wallet wallet) : ICharger, ICurrencyConverter
{
    public bool HasEnoughCurrency(IReadOnlyDictionary<string, long> currencies) => currencies.All(currency => currency.Value >= 0 && wallet.AmountOf(currency.Key) >= currency.Value);

    public bool SpendCurrencies(IReadOnlyDictionary<string, long> currencies, string reason)
    {
        if (!HasEnoughCurrency(currencies))
            return false;
        foreach (var (type, amount) in currencies.Where(static currency => currency.Value > 0))
            wallet.Change(type, -amount);
        wallet.ReportSpent(currencies, reason);
        return true;
    }

    public bool ExistsConversionsTo(IEnumerable<string> currencies) =>
        wallet.Options.ConversionSource is { } source && currencies.All(currency => wallet.Conversions.CanConvertCurrency(source, currency));

    public IReadOnlyDictionary<string, long> MissingCurrencies(IReadOnlyDictionary<string, long> expectedCurrencies) => expectedCurrencies
        .Where(currency => wallet.AmountOf(currency.Key) < currency.Value)
        .ToDictionary(static currency => currency.Key, currency => currency.Value - wallet.AmountOf(currency.Key));

    public IReadOnlyList<ConversionPair> GetConversionPairs(IReadOnlyDictionary<string, long> amounts) =>
        [.. amounts.Select(amount => new ConversionPair(new Currency(wallet.Options.ConversionSource!, PriceOf(amount)), new Currency(amount.Key, amount.Value)))];

    public IReadOnlyDictionary<string, long> GetConversionCosts(IReadOnlyDictionary<string, long> amounts) =>
        new Dictionary<string, long> { [wallet.Options.ConversionSource!] = amounts.Sum(PriceOf) };

    public async Task<bool> ConvertCurrencies(IReadOnlyList<ConversionPair> currenciesToBeConverted)
    {
        // In sequence: each answer is the whole balance, so the last one has to be the newest.
        foreach (var pair in currenciesToBeConverted)
        {
            if (!(await wallet.ConvertFunds(pair.Source.Type, pair.Target.Type, pair.Target.Amount, AnalyticsPlacement.AdapterCurrencyConversion.Value)).IsSuccessful)
                return false;
        }
        return true;
    }

    private long PriceOf(KeyValuePair<string, long> amount) => wallet.Conversions.GetPriceForAmount(wallet.Options.ConversionSource!, amount.Key, amount.Value)
        ?? throw new InvalidOperationException($"Cannot convert from currency '{wallet.Options.ConversionSource}' to currency '{amount.Key}'");
}
