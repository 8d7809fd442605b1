using Orvalis.Platform.Economy;

namespace Orvalis.Platform;

/// <summary>The player's balance in the game's currencies. A failed call returns a <see cref="WalletError"/>.</summary>
public interface IWallet
{
    bool IsInitialized { get; }

    /// <param name="useCacheIfAvailable">
    /// Whether to return the known balance immediately. Later transactions can change the amounts in the returned object.
    /// </param>
    Task<Result<WalletBalance>> GetWalletBalance(bool useCacheIfAvailable = true);

    Task<Result<CurrencyConversionChart>> GetConversionRates(bool useCacheIfAvailable = true);

    /// <summary>Adds currencies on this device only, until the service sends a new balance.</summary>
    Result<WalletBalance> AddFunds(TransactionParams transaction);

    Task<Result<WalletBalance>> DeductFunds(TransactionParams transaction, WalletUpdatePolicy updatePolicy = WalletUpdatePolicy.SyncCacheWithService);

    /// <summary>Returns what an amount of a currency costs in each of the other currencies that can buy it.</summary>
    Result<IReadOnlyDictionary<string, long>> GetConversionCosts(string destinationCurrencyType, long destinationAmount);

    Task<Result<WalletBalance>> ConvertFunds(
        string sourceCurrencyType,
        string destinationCurrencyType,
        long destinationAmount,
        string reason,
        WalletUpdatePolicy updatePolicy = WalletUpdatePolicy.SyncCacheWithService);
}

/// <param name="Initialized">
/// Called when the wallet is ready, or with an error. Can be called several times. Even with an error, the wallet may not be null.
/// </param>
public sealed record WalletOptions(Action<IWallet?, WalletError?>? Initialized = null)
{
    /// <summary>The currency that players can convert in the store. If there is none, the store offers no conversions.</summary>
    public string? ConversionSource { get; init; }

    internal bool AllowsCheats { get; init; } = BuildSettings.AllowsCheats;
}
