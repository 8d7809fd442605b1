/*
 * Passes the game's calls on to PlayerConsent, and sends the callbacks that come back to
 * GDPRHelper as text messages.
 */
using System.Globalization;
using Engine;

namespace Qel.Modules.Device;

/// <summary>The older interface of the consent library. It shares the player's answer with <see cref="PlayerConsent"/>.</summary>
public sealed class ConsentLibrary(EngineHost host, PlayerConsent consent) : IPlayerConsentCallbacks
{
    /// <summary>
    /// Must equal the object name that GDPRHelper sets in OnCreated, because messages are addressed
    /// by it.
    /// </summary>
    private const string Listener = "AndroidGDPRHelperBinding";

    public void Init() => consent.Init(this);

    public bool shouldAskForConsent() => consent.shouldAskForConsent();

    public bool userIsInGDPRCountry() => consent.isInRegulatedRegion();

    public void grantConsent() => consent.grantConsent();

    public int getCurrentConsentStatus() => consent.getCurrentConsentStatus();

    public void OnShouldAskForConsentUpdated(bool shouldAsk) => host.Phone.Send(Listener, nameof(OnShouldAskForConsentUpdated), shouldAsk.ToString());

    public void OnConsentStatusUpdated(int status)
    {
    }

    /// <summary>
    /// GDPRHelper parses the number back into its enum, so 2 arrives as ConsentGranted.
    /// </summary>
    public void OnConsentResolved(int status) => host.Phone.Send(Listener, nameof(OnConsentResolved), status.ToString(CultureInfo.InvariantCulture));
}
