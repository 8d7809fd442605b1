using System.Numerics;
using Engine.Graphics;
using Engine.Interface;

namespace Taloran.Client.Views.Common;

/// <summary>Gives its object another place, size and look in wide windows.</summary>
public sealed class Wide : Element
{
    // The aspect ratio from which on there is more room beside the page than above it.
    private const float MinAspectRatio = 5 / 4f;

    private (Vector2 Offset, Vector2 Size, Vector3 Scale, Sprite? Sprite)? _narrow;

    /// <summary>How far it moves to the right.</summary>
    public float Right { get; set; }

    /// <summary>How far it moves upwards.</summary>
    public float Up { get; set; }

    /// <summary>Its width, if that is another one.</summary>
    public float? Span { get; set; }

    /// <summary>Its height, if that is another one.</summary>
    public float? Tall { get; set; }

    /// <summary>How many times as large it is shown.</summary>
    public float Growth { get; set; } = 1;

    /// <summary>The sprite of the image beside it, if that is another one.</summary>
    public Sprite? Face { get; set; }

    /// <summary>Moves it further up, or down again, where the window is wide.</summary>
    public void Raise(float distance)
    {
        Up += distance;
        UpdateLayout();
    }

    protected override void OnCreated()
    {
        _narrow = (Rectangle.Offset, Rectangle.SizeOffset, Object.LocalScale, Get<Image>()?.Sprite);
        Host.Display.Resized += UpdateLayout;
        UpdateLayout();
    }

    protected override void OnDestroyed() => Host.Display.Resized -= UpdateLayout;

    private void UpdateLayout()
    {
        // Not shown yet: it is laid out when it is.
        if (_narrow is not { } narrow)
            return;
        var wide = Host.Display.Size.X >= Host.Display.Size.Y * MinAspectRatio;
        Rectangle.Offset = wide ? narrow.Offset + new Vector2(Right, Up) : narrow.Offset;
        Rectangle.SizeOffset = wide ? new Vector2(Span ?? narrow.Size.X, Tall ?? narrow.Size.Y) : narrow.Size;
        Rectangle.Magnification = wide ? Growth : 1;
        // Keeps the height of what stretches from edge to edge, in spite of its scale.
        if (Rectangle.AnchorMin.Y != Rectangle.AnchorMax.Y)
            Rectangle.Size = Rectangle.Size with { Y = Rectangle.Size.Y / Rectangle.Magnification };
        Object.LocalScale = narrow.Scale * Rectangle.Magnification;
        if (Face != null && Get<Image>() is { } image)
            image.Sprite = wide ? Face : narrow.Sprite;
    }
}
