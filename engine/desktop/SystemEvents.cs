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
    private static bool _isPressed;
    private static bool _mayMissRelease;

    /// <summary>What the pointer did, in the window's own units from its top left.</summary>
    public static event Action<PointerInput>? PointerInputReceived;

    public static event Action<bool>? MinimisedChanged;

    public static event Action<bool>? FocusChanged;

    public static void Watch()
    {
        // Who comes back to a battle means the click that does so; SDL would mostly keep it to itself.
        _ = Sdl.SetHint("SDL_MOUSE_FOCUS_CLICKTHROUGH", "1");
        Sdl.AddEventWatch(&OnEvent, 0);
    }

    /// <summary>
    /// Call it in every frame. When another window takes the keyboard while the button is held, SDL lets go of the mouse: it
    /// misses the release, and takes the next press for the one that it knows. Until both agree again, the mouse itself is asked.
    /// </summary>
    /// <param name="corner">Where the window's top left lies on the desktop.</param>
    public static void PollLostRelease(Microsoft.Xna.Framework.Point corner)
    {
        if (!_mayMissRelease)
            return;
        var (position, held) = Sdl.ReadMouse();
        // A press elsewhere is for others.
        if (held == _isPressed || held && Sdl.GetWindowUnderMouse() == 0)
            return;
        position -= corner;
        RaisePointerInput(held ? PointerAction.Press : PointerAction.Release, new Vector2(position.X, position.Y));
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int OnEvent(nint user, byte* data)
    {
        switch (*(uint*)data)
        {
            case MouseMoved:
                RaisePointerInput(PointerAction.Move, data);
                break;
            case ButtonDown when data[16] == 1:
                RaisePointerInput(PointerAction.Press, data);
                break;
            case ButtonUp when data[16] == 1:
                _mayMissRelease = false;
                RaisePointerInput(PointerAction.Release, data);
                break;
            case WheelTurned:
                PointerInputReceived?.Invoke(new PointerInput(PointerAction.Scroll, _position, *(int*)(data + 20)));
                break;
            // macOS brings a window back that filled its screen without calling it restored.
            case WindowChanged when data[12] is Minimised or Maximised or Restored:
                MinimisedChanged?.Invoke(data[12] == Minimised);
                break;
            case WindowChanged when data[12] is FocusGained or FocusLost:
                _mayMissRelease |= _isPressed && data[12] == FocusLost;
                FocusChanged?.Invoke(data[12] == FocusGained);
                break;
        }
        return 1;
    }

    private static void RaisePointerInput(PointerAction action, byte* data) => RaisePointerInput(action, new Vector2(*(int*)(data + 20), *(int*)(data + 24)));

    private static void RaisePointerInput(PointerAction action, Vector2 position)
    {
        _position = position;
        _isPressed = action == PointerAction.Press || _isPressed && action == PointerAction.Move;
        PointerInputReceived?.Invoke(new PointerInput(action, position));
    }
}
