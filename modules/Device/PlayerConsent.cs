using Engine;

namespace Qel.Modules.Device;

/// <summary>Hears what the consent library has to tell, on any thread.</summary>
public interface IPlayerConsentCallbacks
{
    void OnShouldAskForConsentUpdated(bool shouldAsk);

    void OnConsentStatusUpdated(int status);

    void OnConsentResolved(int status);
}

/// <summary>Keeps the player's answer about personal data, and knows where the law wants it asked.</summary>
public sealed class PlayerConsent(EngineHost host, MachineInfo device)
{
    private const string Key = "Device.ConsentStatus";
    private const int Unknown = 0, NotApplicable = 1, Granted = 2, Denied = 3;

    // The European Economic Area, Switzerland and the United Kingdom, then what has the same law and codes of its own, such as
    // Réunion and Jersey. Players of whom nobody knows where they live may well live there.
    private static readonly HashSet<string> RegulatedRegions =
    [
        "AT", "BE", "BG", "CH", "CY", "CZ", "DE", "DK", "EE", "ES", "FI", "FR", "GB", "GR", "HR", "HU", "IE",
        "IS", "IT", "LI", "LT", "LU", "LV", "MT", "NL", "NO", "PL", "PT", "RO", "SE", "SI", "SK",
        "AX", "EA", "GF", "GG", "GI", "GP", "IC", "IM", "JE", "MF", "MQ", "RE", "YT",
        Region.Unknown,
    ];

    private readonly Dictionary<Type, IPlayerConsentCallbacks> _listeners = [];

    /// <summary>Takes a listener in the place of a former one of its kind.</summary>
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
