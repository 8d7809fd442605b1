using Engine;
using Engine.Services;
using Qel.Modules.Device;

namespace Qel.Modules;

/// <summary>Puts the modules into the start of a program that has a player.</summary>
public static class ModuleStartUp
{
    /// <summary>Call this before the host's start runs; the modules then begin by themselves.</summary>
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
