using System.Globalization;
using Engine;
using Engine.Loop;

namespace Qel.Modules;

/// <summary>The bridge to the phone's consent library.</summary>
public sealed class GDPRHelper : AutoCreateManager<GDPRHelper>
{
    private const string Wrapper = "com.qel.libs.gdpr.engine.GDPRHelperWrapper";

    public enum GDPRConsentStatus
    {
        ConsentUnknown,
        ConsentNotApplicable,
        ConsentGranted,
        ConsentNotGranted,
    }

    /// <summary>Raised with the player's answer to the request for consent.</summary>
    public static event Action<GDPRConsentStatus>? OnConsentResolvedAction
    {
        add => HostState.Resolved += value;
        remove => HostState.Resolved -= value;
    }

    /// <summary>Raised when the result of <see cref="ShouldAskForConsent"/> may have changed, with the current result.</summary>
    public static event Action<bool>? OnShouldAskForConsentUpdatedAction
    {
        add => HostState.Updated += value;
        remove => HostState.Updated -= value;
    }

    private static State HostState => EngineHost.Current!.Service<State>();

    public static bool Initialized => IsValid;

    public static void Initialize() => Create();

    public static bool ShouldAskForConsent() => Call<bool>("shouldAskForConsent");

    public static void GrantConsent() => EngineHost.Current!.Phone.Call(Wrapper, "grantConsent");

    public static bool UserIsInGDPRCountry() => Call<bool>("userIsInGDPRCountry");

    public static GDPRConsentStatus GetCurrentConsentStatus() => (GDPRConsentStatus)Call<int>("getCurrentConsentStatus");

    /// <summary>Called by the phone's consent library.</summary>
    public void OnConsentResolved(string status) => HostState.Resolved.Raise((GDPRConsentStatus)int.Parse(status, CultureInfo.InvariantCulture));

    /// <summary>Called by the phone's consent library.</summary>
    public void OnShouldAskForConsentUpdated(string shouldAsk) => HostState.Updated.Raise(bool.Parse(shouldAsk));

    protected override void OnCreated()
    {
        base.OnCreated();
        // The library sends its messages to the object with this name.
        Object.Name = "AndroidGDPRHelperBinding";
        Host.Phone.Call(Wrapper, "Init");
    }

    private static T Call<T>(string method) => EngineHost.Current!.Phone.Call<T>(Wrapper, method);

    private sealed class State
    {
        public Action<GDPRConsentStatus>? Resolved { get; set; }

        public Action<bool>? Updated { get; set; }
    }
}
