/*
 * Passes consent questions and answers between the game and the phone's consent library. The
 * properties ask the library on each read and nothing is cached here. News travels the other way:
 * the library calls the IPlayerConsentCallbacks methods, which raise the public events.
 */
using Engine.Loop;
using Engine.Phone;
using Qel.Modules.Device;

namespace Orvalis.Platform;

/// <summary>Adapter for the phone's consent library.</summary>
internal sealed class PlatformPlayerConsent : IPlayerConsent, IPlayerConsentCallbacks
{
    private const string Native = "com.orvalisgroup.platform_engine.services.playerconsent.PlayerConsentWrapper";

    private readonly PhoneClasses _phone;
    private readonly IPlatformLogger _logger;
    private Action<DataCollectionConsentStatus>? _onConsentStatusUpdated;

    public PlatformPlayerConsent(PhoneClasses phone, IPlatformLogger logger)
    {
        _phone = phone;
        _logger = logger;
        // Comes last because the library receives this object here and the callbacks rely on it
        // being set up.
        phone.Call(Native, "Init", this);
    }

    public event Action<DataCollectionConsentStatus> OnConsentStatusUpdated
    {
        add
        {
            // Subscribes before reading the status, so that a change in between is not missed. The
            // handler may then hear the same status twice.
            _onConsentStatusUpdated += value;
            if (ConsentStatus is not DataCollectionConsentStatus.Unknown and var status)
                value?.Invoke(status);
        }
        remove => _onConsentStatusUpdated -= value;
    }

    public event Action? OnConsentRequestRequired;

    public bool IsConsentRequestRequired => _phone.Call<bool>(Native, "shouldAskForConsent");

    public bool IsUserInRegulatedRegion => _phone.Call<bool>(Native, "isInRegulatedRegion");

    /// <summary>
    /// The library's number is cast directly, so the order of the enum's members must match it: 2
    /// becomes Granted, 3 Denied.
    /// </summary>
    public DataCollectionConsentStatus ConsentStatus => (DataCollectionConsentStatus)_phone.Call<int>(Native, "getCurrentConsentStatus");

    /// <summary>
    /// Only passes on the choice. Subscribers hear of a new status when the library calls back.
    /// </summary>
    public void ConsentToDataCollection()
    {
        _phone.Call(Native, "grantConsent");
        _logger.LogInfo("[PlayerConsent] User granted consent to data collection.");
    }

    public void ForbidDataCollection()
    {
        _phone.Call(Native, "revokeConsent");
        _logger.LogInfo("[PlayerConsent] User forbid data collection.");
    }

    void IPlayerConsentCallbacks.OnShouldAskForConsentUpdated(bool shouldAsk)
    {
        // The event has no argument and means that a request is needed, so false is not reported.
        if (shouldAsk)
            OnConsentRequestRequired.Raise();
    }

    void IPlayerConsentCallbacks.OnConsentStatusUpdated(int status) => _onConsentStatusUpdated.Raise((DataCollectionConsentStatus)status);

    void IPlayerConsentCallbacks.OnConsentResolved(int status)
    {
        // Nothing to do: the new status has already been reported.
    }

    public override string ToString() =>
        $"PlatformPlayerConsent: ConsentStatus={{ {ConsentStatus} }}, IsUserInRegulatedRegion={IsUserInRegulatedRegion}, IsConsentRequestRequired={IsConsentRequestRequired}";
}
