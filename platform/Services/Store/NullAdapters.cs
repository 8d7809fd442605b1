namespace Orvalis.Platform.Economy;

/// <summary>
/// Null objects for the adapters that a game does not specify. Players can afford everything, nothing is charged or delivered,
/// and every offer to convert or buy currencies is declined.
/// </summary>
internal sealed class NullAdapters(IPlatformLogger logger)
    : ICharger, ICurrencyConverter, IContentGiver, ICallIapToAcquireCurrencyHook, IConversionConfirmationHook
{
    private static readonly Dictionary<string, long> Nothing = [];

    public bool HasEnoughCurrency(IReadOnlyDictionary<string, long> currencies) => true;

    public bool SpendCurrencies(IReadOnlyDictionary<string, long> currencies, string reason)
    {
        foreach (var (type, amount) in currencies)
            logger.LogInfo($"[Store] NullCharger: spending currency {type} (amount: {amount})");
        return true;
    }

    public bool ExistsConversionsTo(IEnumerable<string> currencies) => false;

    public IReadOnlyDictionary<string, long> MissingCurrencies(IReadOnlyDictionary<string, long> expectedCurrencies) => Nothing;

    public IReadOnlyList<ConversionPair> GetConversionPairs(IReadOnlyDictionary<string, long> amounts) => [];

    public IReadOnlyDictionary<string, long> GetConversionCosts(IReadOnlyDictionary<string, long> amounts) => Nothing;

    public Task<bool> ConvertCurrencies(IReadOnlyList<ConversionPair> currenciesToBeConverted) => Task.FromResult(true);

    public void Give(Content content)
    {
        logger.LogInfo($"[Store] NullContentGiver: delivering content to player for order ID {content.Identification?.OrderIdentifier} and transaction ID {content.Identification?.TransactionIdentifier}... (dummy)");
        foreach (var item in content.Items)
            logger.LogInfo($"[Store] NullContentGiver: Giving item {item.ItemInfoId}");
        foreach (var (type, amount) in content.Currencies)
            logger.LogInfo($"[Store] NullContentGiver: Giving currency {type} (amount: {amount})");
    }

    public Task<string?> CallIapToAcquireCurrencyHook(IReadOnlyDictionary<string, long> missingCurrencies) => Task.FromResult<string?>(null);

    public Task<bool> ConversionConfirmationHook(IReadOnlyList<ConversionPair> currenciesToBeConverted) => Task.FromResult(false);
}
