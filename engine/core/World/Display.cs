using System.Numerics;
using Engine.Graphics;

namespace Engine.Interface;

/// <summary>The screen or window that shows a host. Until <see cref="Resize"/> is called, its size is <see cref="DesignSize"/>.</summary>
public sealed class Display(EngineHost host)
{
    /// <summary>The size for which screens are designed, in interface units.</summary>
    public static readonly Vector2 DesignSize = new(750, 1334);

    /// <summary>The highest graphics quality, which leaves nothing out.</summary>
    public const int BestQuality = 2;

    /// <summary>The size in pixels.</summary>
    public Vector2 Size { get; private set; } = DesignSize;

    /// <summary>The area in pixels that is not covered by a notch or system bar.</summary>
    public Box SafeArea => new(Vector2.Zero, Size);

    public float DotsPerInch { get; set; } = 160;

    /// <summary>The name of the graphics card, or empty without a window.</summary>
    public string GraphicsCard { get; set; } = "";

    /// <summary>All known details of the graphics card. The thread that draws must be the first to read this.</summary>
    public Lazy<GraphicsInfo> Graphics { get; set; } = new(static () => new GraphicsInfo());

    /// <summary>The graphics quality, from 0 to <see cref="BestQuality"/>. Lower levels show fewer particles.</summary>
    public int Quality
    {
        get;
        set => field = Math.Clamp(value, 0, BestQuality);
    } = BestQuality;

    /// <summary>
    /// The number of pixels per interface unit. The whole design always fits: a taller screen shows more height, and a wider one
    /// shows more width.
    /// </summary>
    public float Scale => Math.Min(Size.X / DesignSize.X, Size.Y / DesignSize.Y);

    /// <summary>Raised when <see cref="Size"/> has changed.</summary>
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
