using System.Numerics;
using Engine.Graphics;

namespace Engine.Interface;

/// <summary>The screen or window that a host is shown on; without one it has the size of the design.</summary>
public sealed class Display(EngineHost host)
{
    /// <summary>The size that screens are laid out for, in units of the interface.</summary>
    public static readonly Vector2 DesignSize = new(750, 1334);

    /// <summary>The level of quality at which everything is shown as it was made.</summary>
    public const int BestQuality = 2;

    /// <summary>The size in pixels.</summary>
    public Vector2 Size { get; private set; } = DesignSize;

    /// <summary>The part in pixels that no notch or system bar covers.</summary>
    public Box SafeArea => new(Vector2.Zero, Size);

    public float DotsPerInch { get; set; } = 160;

    /// <summary>The name of what draws the pictures; empty without a window.</summary>
    public string GraphicsCard { get; set; } = "";

    /// <summary>All that is known of what draws the pictures. The thread that draws must be the first to ask.</summary>
    public Lazy<GraphicsInfo> Graphics { get; set; } = new(static () => new GraphicsInfo());

    /// <summary>From 0 to <see cref="BestQuality"/>: on slow machines fewer particles fly about.</summary>
    public int Quality
    {
        get;
        set => field = Math.Clamp(value, 0, BestQuality);
    } = BestQuality;

    /// <summary>Pixels for one unit of the interface. The whole design always fits; a taller screen shows more height, a wider one more width.</summary>
    public float Scale => Math.Min(Size.X / DesignSize.X, Size.Y / DesignSize.Y);

    /// <summary>Raised after a change of size, when all rectangles have followed.</summary>
    public event Action? Resized;

    public void Resize(Vector2 size)
    {
        size = Vector2.Max(size, Vector2.One);
        if (size == Size)
            return;
        Size = size;
        foreach (var scene in host.Scenes)
        {
            foreach (var root in scene.Roots)
                root.InvalidateWorldTransform();
        }
        host.Raise(Resized, this);
    }
}
