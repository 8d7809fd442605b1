using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Engine.Interface;

namespace Engine.Desktop;

/// <summary>
/// Event watch of SDL, ahead of the drawing library: asking for the state of the mouse once a frame would lose clicks that
/// begin and end between two frames. A finger arrives here as a mouse.
/// </summary>
internal static unsafe class SystemEvents
{
    private const uint WindowChanged = 0x200;
    private const uint MouseMoved = 0x400;
    private const uint ButtonDown = 0x401;
    private const uint ButtonUp = 0x402;
    private const uint WheelTurned = 0x403;
    private const byte Minimised = 7;
    private const byte Maximised = 8;
    private const byte Restored = 9;
    private const byte FocusGained = 12;
    private const byte FocusLost = 13;

    private static Vector2 _position;

    /// <summary>What the pointer did, in the window's own units from its top left.</summary>
    public static event Action<PointerInput>? Pointed;

    public static event Action<bool>? MinimisedChanged;

    public static event Action<bool>? FocusChanged;

    public static void Watch() => Sdl.AddEventWatch(&OnEvent, 0);

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int OnEvent(nint user, byte* data)
    {
        switch (*(uint*)data)
        {
            case MouseMoved:
                Point(PointerAction.Move, data);
                break;
            case ButtonDown when data[16] == 1:
                Point(PointerAction.Press, data);
                break;
            case ButtonUp when data[16] == 1:
                Point(PointerAction.Release, data);
                break;
            case WheelTurned:
                Pointed?.Invoke(new PointerInput(PointerAction.Scroll, _position, *(int*)(data + 20)));
                break;
            // macOS brings a window back that filled its screen without calling it restored.
            case WindowChanged when data[12] is Minimised or Maximised or Restored:
                MinimisedChanged?.Invoke(data[12] == Minimised);
                break;
            case WindowChanged when data[12] is FocusGained or FocusLost:
                FocusChanged?.Invoke(data[12] == FocusGained);
                break;
        }
        return 1;
    }

    private static void Point(PointerAction action, byte* data)
    {
        _position = new Vector2(*(int*)(data + 20), *(int*)(data + 24));
        Pointed?.Invoke(new PointerInput(action, _position));
    }
}
