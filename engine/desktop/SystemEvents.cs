using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Engine.Interface;

namespace Engine.Desktop;

/// <summary>
/// Receives events from SDL before the graphics library does. Reading the state of the mouse once per frame would miss clicks
/// that start and end between two frames. Touches arrive as mouse events.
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

    /// <summary>Raised for pointer input. Positions are in window coordinates, which may differ from pixels. The origin is at the top left.</summary>
    public static event Action<PointerInput>? PointerInputReceived;

    public static event Action<bool>? MinimisedChanged;

    public static event Action<bool>? FocusChanged;

    public static void Watch()
    {
        // A click that brings the player back to the window counts as input. By default, SDL would usually ignore it.
        _ = Sdl.SetHint("SDL_MOUSE_FOCUS_CLICKTHROUGH", "1");
        Sdl.AddEventWatch(&OnEvent, 0);
    }

    /// <summary>
    /// Call this in every frame. If the window loses the focus while the button is pressed, SDL may miss the release and not report the
    /// next press. Until SDL reports a release again, this method reads the mouse directly.
    /// </summary>
    /// <param name="corner">The position of the window's top left corner on the desktop.</param>
    public static void PollLostRelease(Microsoft.Xna.Framework.Point corner)
    {
        if (!_mayMissRelease)
            return;
        var (position, held) = Sdl.ReadMouse();
        // A press outside the program's windows is meant for other programs.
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
            // Includes Maximised because macOS does not report Restored when a minimised window becomes maximised again.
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
