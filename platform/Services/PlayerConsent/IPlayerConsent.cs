namespace Orvalis.Platform;

public enum DataCollectionConsentStatus
{
    Unknown,
    NotApplicable,
    Granted,
    Denied,
}

/// <summary>Whether the player has agreed to the collection of personal data. Events can be raised on any thread.</summary>
public interface IPlayerConsent
{
    /// <summary>Raised when the status changes. New subscribers are also called immediately if the status is known.</summary>
    event Action<DataCollectionConsentStatus> OnConsentStatusUpdated;

    event Action OnConsentRequestRequired;

    bool IsConsentRequestRequired { get; }

    bool IsUserInRegulatedRegion { get; }

    DataCollectionConsentStatus ConsentStatus { get; }

    void ConsentToDataCollection();

    void ForbidDataCollection();
}
