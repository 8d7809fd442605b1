namespace Orvalis.Platform.Economy;

/// <summary>Charges the player in the game's currencies.</summary>
public interface ICharger
{
    bool HasEnoughCurrency(IReadOnlyDictionary<string, long> currencies);

    /// <summary>Takes all of the amounts, or takes nothing and returns false.</summary>
    bool SpendCurrencies(IReadOnlyDictionary<string, long> currencies, string reason);
}
