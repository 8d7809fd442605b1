using Engine;

namespace Qel.Modules.Device;

/// <summary>Receives changes to the player's consent from <see cref="PlayerConsent"/>.</summary>
public interface IPlayerConsentCallbacks
{
    void OnShouldAskForConsentUpdated(bool shouldAsk);

    void OnConsentStatusUpdated(int status);

    void OnConsentResolved(int status);
}

/// <summary>Stores the player's consent to the use of personal data. Determines where the law requires this consent.</summary>
public sealed class PlayerConsent(EngineHost host, MachineInfo device)
{
    private const string Key = "Device.ConsentStatus";
    private const int Unknown = 0, NotApplicable = 1, Granted = 2, Denied = 3;

    // The European Economic Area, Switzerland and the United Kingdom, followed by territories with their own codes and the same or similar
    // laws, such as Réunion and Jersey. Includes unknown regions because they may be among these.
    private static readonly HashSet<string> RegulatedRegions =
    [
        "AT", "BE", "BG", "CH", "CY", "CZ", "DE", "DK", "EE", "ES", "FI", "FR", "GB", "GR", "HR", "HU", "IE",
        "IS", "IT", "LI", "LT", "LU", "LV", "MT", "NL", "NO", "PL", "PT", "RO", "SE", "SI", "SK",
        "AX", "EA", "GF", "GG", "GI", "GP", "IC", "IM", "JE", "MF", "MQ", "RE", "YT",
        Region.Unknown,
    ];

    private readonly Dictionary<Type, IPlayerConsentCallbacks> _listeners = [];

    /// <summary>Adds a listener. It replaces an earlier one of the same type.</summary>
    public void Init(IPlayerConsentCallbacks listener) => _listeners[listener.GetType()] = listener;

    public bool isInRegulatedRegion() => RegulatedRegions.Contains(device.getRegionCode());

    public bool shouldAskForConsent() => getCurrentConsentStatus() == Unknown;

    public int getCurrentConsentStatus() => host.Preferences.Get(Key, isInRegulatedRegion() ? Unknown : NotApplicable);

    public void grantConsent() => SetStatus(Granted);

    public void revokeConsent() => SetStatus(Denied);

    public void resetConsent()
    {
        host.Preferences.Delete(Key);
        NotifyListeners();
    }

    private void SetStatus(int status)
    {
        host.Preferences.Set(Key, status);
        host.Preferences.Save();
        NotifyListeners();
        NotifyListeners(listener => listener.OnConsentResolved(status));
    }

    private void NotifyListeners()
    {
        NotifyListeners(listener => listener.OnConsentStatusUpdated(getCurrentConsentStatus()));
        NotifyListeners(listener => listener.OnShouldAskForConsentUpdated(shouldAskForConsent()));
    }

    private void NotifyListeners(Action<IPlayerConsentCallbacks> message)
    {
        foreach (var listener in _listeners.Values.ToArray())
            message(listener);
    }
}
