namespace Orvalis.Platform.Economy;

/// <summary>Converts between the game's currencies.</summary>
public interface ICurrencyConverter
{
    bool ExistsConversionsTo(IEnumerable<string> currencies);

    /// <summary>Returns the currencies that the player does not have enough of, with the missing amounts.</summary>
    IReadOnlyDictionary<string, long> MissingCurrencies(IReadOnlyDictionary<string, long> expectedCurrencies);

    /// <summary>Returns the conversions that result in the given amounts.</summary>
    IReadOnlyList<ConversionPair> GetConversionPairs(IReadOnlyDictionary<string, long> amounts);

    /// <summary>Returns the total cost of the conversions that result in the given amounts.</summary>
    IReadOnlyDictionary<string, long> GetConversionCosts(IReadOnlyDictionary<string, long> amounts);

    /// <summary>Performs the given conversions. Returns whether all of them succeeded.</summary>
    Task<bool> ConvertCurrencies(IReadOnlyList<ConversionPair> currenciesToBeConverted);
}
