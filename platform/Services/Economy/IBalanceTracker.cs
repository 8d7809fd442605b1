namespace Orvalis.Platform.Economy;

/// <summary>Knows what the player has, and wants to hear of purchases, as they change it at its own service.</summary>
internal interface IBalanceTracker
{
    /// <summary>Lets no balance count that was asked for before a purchase was answered: nobody knows whether it is part of that.</summary>
    void TrackPurchase(Task purchase);

    /// <summary>Says that the player may have more or less than is known, as a purchase has gone another way than expected.</summary>
    void MarkUncertain();

    /// <summary>Makes sure of the balance while currencies are being converted, or when something may not have been booked; says why it is not known, or null.</summary>
    Task<Exception?> EnsureUpToDate();
}
