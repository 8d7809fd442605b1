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

    /// <summary>Raised when the player has answered.</summary>
    public event Action<GDPRConsentStatus>? ConsentResolved;

    /// <summary>Raised when it has turned out whether the player must be asked.</summary>
    public event Action<bool>? ShouldAskForConsentUpdated;

    public static void Initialize() => Create();

    public static bool ShouldAskForConsent() => Ask<bool>("shouldAskForConsent");

    public static void GrantConsent() => EngineHost.Current!.Phone.Call(Wrapper, "grantConsent");

    public static bool UserIsInGDPRCountry() => Ask<bool>("userIsInGDPRCountry");

    public static GDPRConsentStatus GetCurrentConsentStatus() => (GDPRConsentStatus)Ask<int>("getCurrentConsentStatus");

    /// <summary>Called by the library.</summary>
    public void OnConsentResolved(string status) => ConsentResolved.Raise((GDPRConsentStatus)int.Parse(status, CultureInfo.InvariantCulture));

    /// <summary>Called by the library.</summary>
    public void OnShouldAskForConsentUpdated(string shouldAsk) => ShouldAskForConsentUpdated.Raise(bool.Parse(shouldAsk));

    protected override void OnCreated()
    {
        base.OnCreated();
        // The library sends its messages to this name.
        Object.Name = "AndroidGDPRHelperBinding";
        Host.Phone.Call(Wrapper, "Init");
    }

    private static T Ask<T>(string method) => EngineHost.Current!.Phone.Call<T>(Wrapper, method);
}
