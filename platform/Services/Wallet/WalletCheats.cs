namespace Orvalis.Platform.Economy;

/// <summary>Lets developers add currencies to the wallet on this device and, by default, also in the service.</summary>
internal sealed class WalletCheats(OrvalisPlatform platform, Wallet wallet)
{
    /// <summary>
    /// Returns the new balance. With <see cref="WalletUpdatePolicy.CacheOnly"/>, the result only contains the currencies in the
    /// transaction.
    /// </summary>
    public async Task<Result<WalletBalance>> AddFunds(TransactionParams transaction, WalletUpdatePolicy updatePolicy = WalletUpdatePolicy.SyncCacheWithService)
    {
        platform.Logger.LogDebug($"Adding currency funds with update policy {updatePolicy}.");
        var added = wallet.AddFunds(transaction);
        if (added.IsSuccessful && updatePolicy == WalletUpdatePolicy.SyncCacheWithService)
            return await wallet.AddFundsAtService(transaction);
        return added.Select(balance => new WalletBalance
        {
            Currencies = transaction.Currencies.Keys.ToDictionary(static type => type, type => balance.Currencies[type]),
        });
    }
}
