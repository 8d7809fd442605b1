namespace Orvalis.Platform.Economy;

/// <summary>Changes currencies that the player has into others.</summary>
public interface ICurrencyConverter
{
    bool ExistsConversionsTo(IEnumerable<string> currencies);

    /// <summary>What the player lacks of some amounts.</summary>
    IReadOnlyDictionary<string, long> MissingCurrencies(IReadOnlyDictionary<string, long> expectedCurrencies);

    /// <summary>The conversions that bring some amounts.</summary>
    IReadOnlyList<ConversionPair> GetConversionPairs(IReadOnlyDictionary<string, long> amounts);

    /// <summary>What these conversions cost together.</summary>
    IReadOnlyDictionary<string, long> GetConversionCosts(IReadOnlyDictionary<string, long> amounts);

    /// <summary>Answers whether all conversions have been made.</summary>
    Task<bool> ConvertCurrencies(IReadOnlyList<ConversionPair> currenciesToBeConverted);
}
