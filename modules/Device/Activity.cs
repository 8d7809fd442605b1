using Engine;

namespace Qel.Modules.Device;

/// <summary>The game's place among the programs that run on the machine.</summary>
public sealed class Activity(EngineHost host)
{
    public void moveTaskToBack(bool always) => host.Shell.Minimise();
}
