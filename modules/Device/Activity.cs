using Engine;

namespace Qel.Modules.Device;

/// <summary>Simulates the phone's activity class, which can move the game to the background.</summary>
public sealed class Activity(EngineHost host)
{
    public void moveTaskToBack(bool always) => host.Shell.Minimise();
}
