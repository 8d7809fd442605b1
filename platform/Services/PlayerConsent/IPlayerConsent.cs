namespace Orvalis.Platform;

public enum DataCollectionConsentStatus
{
    Unknown,
    NotApplicable,
    Granted,
    Denied,
}

/// <summary>Tells whether the player agreed to the collection of personal data. Its events come on any thread.</summary>
public interface IPlayerConsent
{
    /// <summary>Calls a new subscriber at once when an answer is known.</summary>
    event Action<DataCollectionConsentStatus> OnConsentStatusUpdated;

    event Action OnConsentRequestRequired;

    bool IsConsentRequestRequired { get; }

    bool IsUserInRegulatedRegion { get; }

    DataCollectionConsentStatus ConsentStatus { get; }

    void ConsentToDataCollection();

    void ForbidDataCollection();
}
