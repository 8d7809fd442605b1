namespace Orvalis.Platform.Economy;

/// <summary>
/// Tracks the player's balance, which is stored by a separate service. Purchases must be registered, because they change the
/// balance.
/// </summary>
internal interface IBalanceTracker
{
    /// <summary>
    /// Registers a request to the store that may change the balance. If the balance is requested while that request is pending,
    /// the result may or may not include the change, so it is requested again after the store has responded.
    /// </summary>
    void TrackPurchase(Task purchase);

    /// <summary>Marks the known balance as possibly wrong, for example after a purchase has failed.</summary>
    void MarkUncertain();

    /// <summary>
    /// Waits for a running conversion, and then requests the balance if it may be wrong. Returns the error if that fails, or
    /// null.
    /// </summary>
    Task<Exception?> EnsureUpToDate();
}
