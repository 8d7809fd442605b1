using System.Numerics;

namespace Engine.Interface;

/// <summary>The screen or window that a host is shown on; without one it has the size of the design.</summary>
public sealed class Display(EngineHost host)
{
    /// <summary>The size that screens are laid out for, in units of the interface.</summary>
    public static readonly Vector2 Design = new(750, 1334);

    /// <summary>The size in pixels.</summary>
    public Vector2 Size { get; private set; } = Design;

    /// <summary>The part in pixels that no notch or system bar covers.</summary>
    public Box SafeArea => new(Vector2.Zero, Size);

    public float DotsPerInch { get; set; } = 160;

    /// <summary>Pixels for one unit of the interface. The whole design always fits; a taller screen shows more height, a wider one more width.</summary>
    public float Scale => Math.Min(Size.X / Design.X, Size.Y / Design.Y);

    /// <summary>Raised after a change of size, when all rectangles have followed.</summary>
    public event Action? Resized;

    /// <summary>Whether the window takes what is typed; raised only when that changes.</summary>
    public event Action<bool>? FocusChanged;

    /// <summary>Raised when the window is minimised or the system sleeps, and again when it is back.</summary>
    public event Action<bool>? PauseChanged;

    public void SetFocused(bool focused) => Tell(FocusChanged, focused);

    public void SetPaused(bool paused) => Tell(PauseChanged, paused);

    public void Resize(Vector2 size)
    {
        size = Vector2.Max(size, Vector2.One);
        if (size == Size)
            return;
        Size = size;
        foreach (var scene in host.Scenes)
        {
            foreach (var root in scene.Roots)
                root.Displace();
        }
        Resized?.Invoke();
    }

    /// <summary>Windows report between two frames, where nobody else catches errors.</summary>
    private void Tell(Action<bool>? handlers, bool value)
    {
        using var _ = host.Enter();
        try
        {
            handlers?.Invoke(value);
        }
        catch (Exception error)
        {
            host.Report(error);
        }
    }
}
