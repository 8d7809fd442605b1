using Orvalis.Platform.Utilities;

namespace Orvalis.Platform.Economy;

/// <param name="TransactionLocation">Where in the game the transaction happens.</param>
public sealed record TransactionParams(string TransactionLocation, IReadOnlyDictionary<string, long> Currencies);

public enum WalletUpdatePolicy
{
    SyncCacheWithService,

    /// <summary>Changes the balance on this device only, until the service sends a new one.</summary>
    CacheOnly,
}

public enum WalletErrorType
{
    UnknownCurrencyType,
    InvalidCurrencyAmount,
    NotInitialized,
    InsufficientFunds,
    UnknownConversionRate,
    NetworkResponseError,
}

public sealed class WalletError(WalletErrorType error, string reason) : Error(error.ToString(), reason)
{
    public WalletErrorType Error { get; } = error;

    public string Reason => Message;

    public override string ToString() => $"{Error}: {Reason}";
}
