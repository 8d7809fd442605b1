namespace Orvalis.Platform.Economy;

/// <summary>Takes currencies from the player.</summary>
public interface ICharger
{
    bool HasEnoughCurrency(IReadOnlyDictionary<string, long> currencies);

    /// <summary>Takes all of the amounts, or nothing and answers false.</summary>
    bool SpendCurrencies(IReadOnlyDictionary<string, long> currencies, string reason);
}
