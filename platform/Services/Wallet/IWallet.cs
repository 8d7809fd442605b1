using Orvalis.Platform.Economy;

namespace Orvalis.Platform;

/// <summary>The player's balance of currencies. Failures are <see cref="WalletError"/>s.</summary>
public interface IWallet
{
    bool IsInitialized { get; }

    /// <param name="useCacheIfAvailable">Whether to answer at once with what is known; that balance shows later changes, too.</param>
    Task<Result<WalletBalance>> GetWalletBalance(bool useCacheIfAvailable = true);

    Task<Result<CurrencyConversionChart>> GetConversionRates(bool useCacheIfAvailable = true);

    /// <summary>Adds currencies on this device alone, until the service tells a new balance.</summary>
    Result<WalletBalance> AddFunds(TransactionParams transaction);

    Task<Result<WalletBalance>> DeductFunds(TransactionParams transaction, WalletUpdatePolicy updatePolicy = WalletUpdatePolicy.SyncCacheWithService);

    /// <summary>What an amount costs in each currency that buys it.</summary>
    Result<IReadOnlyDictionary<string, long>> GetConversionCosts(string destinationCurrencyType, long destinationAmount);

    Task<Result<WalletBalance>> ConvertFunds(
        string sourceCurrencyType,
        string destinationCurrencyType,
        long destinationAmount,
        string reason,
        WalletUpdatePolicy updatePolicy = WalletUpdatePolicy.SyncCacheWithService);
}

/// <summary>Switches the wallet on.</summary>
/// <param name="Initialized">Hears for each account when the wallet is ready, or why it is not. Unless the service refuses, the wallet is asked for until it comes.</param>
public sealed record WalletOptions(Action<IWallet?, WalletError?>? Initialized = null)
{
    /// <summary>The currency that buys others in the store; without one the store offers no conversions.</summary>
    public string? ConversionSource { get; init; }

    internal bool AllowsCheats { get; init; } = BuildSettings.AllowsCheats;
}
