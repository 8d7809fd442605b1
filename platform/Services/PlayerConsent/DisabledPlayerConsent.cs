namespace Orvalis.Platform;

/// <summary>Stands in where the game has analytics of its own and asks for consent itself.</summary>
internal sealed class DisabledPlayerConsent(IPlatformLogger logger) : IPlayerConsent
{
    public event Action<DataCollectionConsentStatus> OnConsentStatusUpdated
    {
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

    public DataCollectionConsentStatus ConsentStatus => DataCollectionConsentStatus.Unknown;

    public void ConsentToDataCollection() => Complain("give consent to");

    public void ForbidDataCollection() => Complain("forbid");

    private void Complain(string what) => logger.LogWarning($"[PlayerConsent] Tried to {what} data collection, but PlayerConsent is disabled due to custom IAnalytics instance.");
}
