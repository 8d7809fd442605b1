namespace Orvalis.Platform.Economy;

/// <summary>Lets players pay with their wallet in the store.</summary>
internal sealed class WalletStoreAdapter(Wallet wallet) : ICharger, ICurrencyConverter, IBalanceTracker
{
    public void TrackPurchase(Task purchase) => wallet.TrackPurchase(purchase);

    public void MarkUncertain() => wallet.MarkUncertain();

    public Task<Exception?> EnsureUpToDate() => wallet.EnsureUpToDate();

    public bool HasEnoughCurrency(IReadOnlyDictionary<string, long> currencies) => MissingCurrencies(currencies).Count == 0;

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

    public IReadOnlyDictionary<string, long> MissingCurrencies(IReadOnlyDictionary<string, long> expectedCurrencies)
    {
        var missing = new Dictionary<string, long>();
        foreach (var (type, amount) in expectedCurrencies)
        {
            if (amount < 0)
                throw new WalletError(WalletErrorType.InvalidCurrencyAmount, $"Currency amount {amount} is invalid.");
            // A missing currency must not count as zero: the wallet may not have loaded yet, and the player would be asked for money.
            if (!wallet.Balance.Currencies.TryGetValue(type, out var held))
                throw new WalletError(
                    wallet.IsInitialized ? WalletErrorType.UnknownCurrencyType : WalletErrorType.NotInitialized,
                    $"The wallet does not contain the currency {type}.");
            if (held.Amount < amount)
                missing.Add(type, amount - held.Amount);
        }
        return missing;
    }

    public IReadOnlyList<ConversionPair> GetConversionPairs(IReadOnlyDictionary<string, long> amounts) =>
    [
        .. amounts.Select(amount => new ConversionPair(
            new Currency(wallet.Options.ConversionSource!, GetPrice(amount)),
            new Currency(amount.Key, amount.Value))),
    ];

    public IReadOnlyDictionary<string, long> GetConversionCosts(IReadOnlyDictionary<string, long> amounts) =>
        new Dictionary<string, long> { [wallet.Options.ConversionSource!] = amounts.Sum(GetPrice) };

    public async Task<bool> ConvertCurrencies(IReadOnlyList<ConversionPair> currenciesToBeConverted)
    {
        foreach (var pair in currenciesToBeConverted)
        {
            var converted = await wallet.ConvertFunds(
                pair.Source.Type, pair.Target.Type, pair.Target.Amount, AnalyticsPlacement.AdapterCurrencyConversion.Value);
            if (!converted.IsSuccessful)
                return false;
        }
        return true;
    }

    private long GetPrice(KeyValuePair<string, long> amount) => wallet.Conversions.GetPriceForAmount(wallet.Options.ConversionSource!, amount.Key, amount.Value)
        ?? throw new InvalidOperationException($"Cannot convert from currency '{wallet.Options.ConversionSource}' to currency '{amount.Key}'");
}
