namespace Orvalis.Platform;

public enum TrackingTransparencyStatus
{
    Pending,
    Granted,
    Denied,
}

/// <summary>Tells whether the player may be tracked for advertising.</summary>
public interface ITrackingTransparency
{
    /// <summary>Calls a new subscriber once: when the answer comes, or at once when it is there.</summary>
    event Action<TrackingTransparencyStatus> OnStatusResolved;

    TrackingTransparencyStatus Status { get; }

    /// <summary>The device's advertising id; all zeros while there is none.</summary>
    string AdvertisementId { get; }
}
