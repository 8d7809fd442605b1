namespace Orvalis.Platform.Economy;

/// <summary>
/// Tracks the player's balance, which is stored by a separate service. Purchases must be registered because they change the
/// balance.
/// </summary>
internal interface IBalanceTracker
{
    /// <summary>
    /// Registers a request to the store that may change the balance. The balance is not fetched until the store has responded. A
    /// fetch that is already running is repeated afterwards.
    /// </summary>
    void TrackPurchase(Task purchase);

    /// <summary>Marks the known balance as possibly wrong, for example after a purchase has failed.</summary>
    void MarkUncertain();

    /// <summary>Waits for a running conversion and then fetches the balance if it may be wrong. Returns the error if that fails, or null.</summary>
    Task<Exception?> EnsureUpToDate();
}
