/*
 * Records which components exist at each start-up phase and compares the list with a fixed order.
 * A first host, run by TestDevice, leaves a disabled A/B test in the data folder; a second host on
 * the same folder then starts with recording hooks and a Probe in its first scene. The events list
 * collects the snapshots from hooks and Probe alike.
 */
using Engine.Scenes;
using Engine.Services;

namespace Qel.Modules.Tests;

public sealed class StartTests : IDisposable
{
    private readonly TestDevice _device = new();

    public void Dispose() => _device.Dispose();

    [Fact]
    public void Modules_start_in_a_fixed_order_before_and_after_the_first_scene()
    {
        _device.StartGame();
        _device.Run(() => ABTest.DisableSpecificTest("arrows"));
        // The second host opens the same folder, so the first is closed before it. Clearing the
        // requests afterwards leaves only the second host's downloads for the final check.
        _device.Host.Dispose();

        _device.Requests.Clear();
        using var host = new Engine.EngineHost(new Engine.HostSettings
        {
            Clock = _device,
            Web = _device,
            DataFolder = _device.Folder,
            Log = new Logging.Log(null),
        });
        var events = new List<string>();
        void RecordComponents(string moment)
        {
            var components = host.MainScene.Roots.SelectMany(static root => root.Components).Select(static c => c.GetType().Name);
            events.Add($"{moment}: {string.Join(' ', components)}");
        }

        // The modules register before the recorders, so each snapshot already shows what the
        // modules added in that phase.
        ModuleStartUp.Register(host);
        host.StartUp.On(StartUpPhase.Registration, () => RecordComponents("registration"));
        host.StartUp.On(StartUpPhase.BeforeScene, () => RecordComponents("before the scene"));
        host.StartUp.On(StartUpPhase.AfterScene, () => RecordComponents("after the scene"));
        // Probe lives in the scene "Start", while the snapshots walk MainScene, so it never
        // appears in them.
        host.StartUp.Run(() => host.Create("Application", host.GetScene("Start")).Add(new Probe(RecordComponents, () => events.Add("first frame"))));
        Assert.Empty(_device.Requests);
        host.Advance(0.1);

        Assert.Equal(
        [
            "registration: EngineMainThreadDispatcher",
            "before the scene: EngineMainThreadDispatcher AnalyticsImpl GDPRHelper",
            "scene: EngineMainThreadDispatcher AnalyticsImpl GDPRHelper",
            "after the scene: EngineMainThreadDispatcher AnalyticsImpl GDPRHelper RemoteConfig AppDateTime Notifications",
            "first frame",
        ], events);
        // The first download already tells the server which A/B tests the device knows.
        Assert.Contains("&abt%5Barrows%5D=-1", Assert.Single(_device.Requests, r => r.Address.AbsolutePath == "/config").Address.Query);
    }

    private sealed class Probe(Action<string> record, Action start) : Component
    {
        protected override void OnCreated()
        {
            // The snapshot comes before the configuration request, so nothing that request creates
            // can show up in the "scene" entry.
            record("scene");
            RemoteConfig.Get<NotificationsConfig>("QelNotifications");
        }

        protected override void OnStarted() => start();
    }
}
