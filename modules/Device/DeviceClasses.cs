/*
 * Fills the host's Phone with the objects that answer the game's calls by class name. This must
 * happen before the first such call, and the names must match the constants in the calling
 * classes, such as VeltoLogger and GDPRHelper. Some objects are registered under several names, so
 * that callers of different libraries see the same state.
 */
using Engine;

namespace Qel.Modules.Device;

/// <summary>
/// Desktop substitutes for the phone's native libraries that the game calls. A phone version of the game would register the real
/// classes under the same names.
/// </summary>
public static class DeviceClasses
{
    public static void Register(EngineHost host)
    {
        // One object answers for three class names and is also handed to PlayerConsent.
        var device = new MachineInfo();
        host.Phone.Register("android.app.Activity", new Activity(host));
        host.Phone.Register("com.orvalisgroup.platform.DeviceInfo", device);
        host.Phone.Register("com.orvalisgroup.platform.PlatformPlayer", device);
        host.Phone.Register("com.orvalisgroup.platform.PlatformIdentification", new InstallRecords());
        host.Phone.Register("com.orvalisgroup.platform.core.PlatformNetworking", new HeaderMirror());
        host.Phone.Register("com.orvalisgroup.platform.core.applicationevents.ApplicationEvents", new ApplicationEvents(host));
        // Taken from the host instead of being created here, so that code that asks the host for
        // this service shares the object.
        host.Phone.Register("com.orvalisgroup.platform.services.deeplink.DeepLinks", host.Service<OpenedLinks>());
        host.Phone.Register("com.orvalisgroup.platform.services.notifications.NotificationCenter", new NotificationTray(host));
        // Both consent interfaces must use this one object, or an answer given through one would
        // be unknown to the other.
        var consent = new PlayerConsent(host, device);
        host.Phone.Register("com.orvalisgroup.platform_engine.services.playerconsent.PlayerConsentWrapper", consent);
        host.Phone.Register("com.qel.libs.gdpr.engine.GDPRHelperWrapper", new ConsentLibrary(host, consent));
        host.Phone.Register("com.qel.libs.core.DeviceInfoRetriever", device);
        // One collector serves four class names, so a header that is set through one of them is
        // also written with the events that arrive through the others.
        var events = new EventCollector(host);
        host.Phone.Register("com.qel.libs.analytics.engine.AnalyticsWrapper", events);
        host.Phone.Register("com.qel.libs.analytics.AnalyticsInfoRetriever", events);
        host.Phone.Register("com.orvalisgroup.platform_engine.services.analytics.AnalyticsWrapper", events);
        host.Phone.Register("com.qel.libs.monitoring.engine.MonitoringWrapper", events);
        host.Phone.Register("com.qel.libs.notifications.engine.NotificationWrapper", host.Service<Reminders>());
        host.Phone.Register("com.orvalisgroup.platform.services.purchases.BillingWrapper", new PlayMoneyBilling(host));
        host.Phone.Register("com.qel.libs.billing.engine.BillingWrapper", new PlayMoneyStore(host));
    }
}
