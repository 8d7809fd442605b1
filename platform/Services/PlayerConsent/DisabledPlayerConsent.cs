/*
 * Answers every consent question with a fixed value and stores nothing, so callers need no special
 * case when consent is handled elsewhere.
 */
namespace Orvalis.Platform;

/// <summary>Null object for games that have their own analytics and ask for consent themselves.</summary>
internal sealed class DisabledPlayerConsent(IPlatformLogger logger) : IPlayerConsent
{
    public event Action<DataCollectionConsentStatus> OnConsentStatusUpdated
    {
        // Handlers can be dropped because the status here never changes.
        add { }
        remove { }
    }

    public event Action OnConsentRequestRequired
    {
        add { }
        remove { }
    }

    public bool IsConsentRequestRequired => false;

    public bool IsUserInRegulatedRegion => false;

    /// <summary>
    /// Stays Unknown even after a call to ConsentToDataCollection or ForbidDataCollection, which
    /// only log a warning.
    /// </summary>
    public DataCollectionConsentStatus ConsentStatus => DataCollectionConsentStatus.Unknown;

    public void ConsentToDataCollection() => LogDisabled("give consent to");

    public void ForbidDataCollection() => LogDisabled("forbid");

    private void LogDisabled(string action) => logger.LogWarning($"[PlayerConsent] Tried to {action} data collection, but PlayerConsent is disabled due to custom IAnalytics instance.");
}
