namespace Orvalis.Platform;

public enum TrackingTransparencyStatus
{
    Pending,
    Granted,
    Denied,
}

/// <summary>Whether the player may be tracked for advertising.</summary>
public interface ITrackingTransparency
{
    /// <summary>Calls each new subscriber once: immediately if the status is known, otherwise as soon as it is.</summary>
    event Action<TrackingTransparencyStatus> OnStatusResolved;

    TrackingTransparencyStatus Status { get; }

    /// <summary>The device's advertising ID, or all zeros if there is none.</summary>
    string AdvertisementId { get; }
}
