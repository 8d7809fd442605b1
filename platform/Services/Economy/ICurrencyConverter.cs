namespace Orvalis.Platform.Economy;

/// <summary>Converts currencies of the player into others.</summary>
public interface ICurrencyConverter
{
    bool ExistsConversionsTo(IEnumerable<string> currencies);

    /// <summary>Returns how much the player lacks of each amount.</summary>
    IReadOnlyDictionary<string, long> MissingCurrencies(IReadOnlyDictionary<string, long> expectedCurrencies);

    /// <summary>Returns the conversions that result in the given amounts.</summary>
    IReadOnlyList<ConversionPair> GetConversionPairs(IReadOnlyDictionary<string, long> amounts);

    /// <summary>Returns the total cost of these conversions.</summary>
    IReadOnlyDictionary<string, long> GetConversionCosts(IReadOnlyDictionary<string, long> amounts);

    /// <summary>Returns whether all conversions have succeeded.</summary>
    Task<bool> ConvertCurrencies(IReadOnlyList<ConversionPair> currenciesToBeConverted);
}
