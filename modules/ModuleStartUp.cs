using Engine;
using Engine.Services;
using Qel.Modules.Device;

namespace Qel.Modules;

/// <summary>Adds the modules to the start-up of a game.</summary>
public static class ModuleStartUp
{
    /// <summary>Call this before the start-up of the host runs. The modules then start automatically.</summary>
    public static void Register(EngineHost host)
    {
        var start = host.StartUp;
        start.On(StartUpPhase.Registration, () => DeviceClasses.Register(host));
        start.On(StartUpPhase.Registration, () => EngineMainThreadDispatcher.Initialize(host));
        start.On(StartUpPhase.BeforeScene, AnalyticsImpl.Install);
        start.On(StartUpPhase.AfterScene, AppDateTime.Create);
        start.On(StartUpPhase.AfterScene, RemoteConfig.Initialize);
        start.On(StartUpPhase.AfterScene, ABTest.Initialize);
        start.On(StartUpPhase.AfterScene, Notifications.Initialize);
        start.On(StartUpPhase.AfterScene, GDPRHelper.Initialize);
    }
}
