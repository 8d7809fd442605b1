using Engine.Audio;
using Engine.Graphics;
using Engine.Interface;
using Engine.Scenes;

namespace Engine;

public sealed partial class EngineHost
{
    private Display? _display;
    private InterfaceRoot? _interface;

    /// <summary>The scenes that are loaded, in the order in which they were.</summary>
    public IReadOnlyList<Scene> Scenes => _scenes;

    /// <summary>The screen that this host is shown on.</summary>
    public Display Display => _display ??= new Display(this);

    /// <summary>All that lies on the screen, and the pointer over it.</summary>
    public InterfaceRoot Interface => _interface ??= new InterfaceRoot(this);

    /// <summary>All that is heard.</summary>
    public Sounds Sounds => field ??= new Sounds(this);

    /// <summary>All that is seen in the world.</summary>
    public Stage Stage => field ??= new Stage(this);

    /// <summary>Adds all that this host shows to a new picture: first the world, then what lies on the screen.</summary>
    public void Draw(DrawList picture)
    {
        picture.Begin(Display.Size);
        Stage.Draw(picture);
        Interface.Draw(picture);
    }
}
