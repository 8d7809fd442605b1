using System.Numerics;
using Engine.Graphics;
using Engine.Interface;

namespace Taloran.Client.Views.Common;

/// <summary>Changes the position, size and look of its object in wide windows.</summary>
public sealed class Wide : Element
{
    // The aspect ratio from which a window counts as wide.
    private const float MinAspectRatio = 5 / 4f;

    private (Vector2 Offset, Vector2 Size, Vector3 Scale, Sprite? Sprite)? _narrow;

    /// <summary>How far the object moves to the right.</summary>
    public float Right { get; set; }

    /// <summary>How far the object moves up.</summary>
    public float Up { get; set; }

    /// <summary>The object's width, or null to keep it.</summary>
    public float? Span { get; set; }

    /// <summary>The object's height, or null to keep it.</summary>
    public float? Tall { get; set; }

    /// <summary>The factor by which the object is magnified.</summary>
    public float Growth { get; set; } = 1;

    /// <summary>The sprite of the image on the same object, or null to keep it.</summary>
    public Sprite? Face { get; set; }

    /// <summary>Moves the object further up in wide windows, or down if the distance is negative.</summary>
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
        // If the object has never been active, OnCreated has not run yet. It will call this method.
        if (_narrow is not { } narrow)
            return;
        var wide = Host.Display.Size.X >= Host.Display.Size.Y * MinAspectRatio;
        Rectangle.Offset = wide ? narrow.Offset + new Vector2(Right, Up) : narrow.Offset;
        Rectangle.SizeOffset = wide ? new Vector2(Span ?? narrow.Size.X, Tall ?? narrow.Size.Y) : narrow.Size;
        Rectangle.Magnification = wide ? Growth : 1;
        // Elements that stretch from top to bottom keep their height despite the magnification.
        if (Rectangle.AnchorMin.Y != Rectangle.AnchorMax.Y)
            Rectangle.Size = Rectangle.Size with { Y = Rectangle.Size.Y / Rectangle.Magnification };
        Object.LocalScale = narrow.Scale * Rectangle.Magnification;
        if (Face != null && Get<Image>() is { } image)
            image.Sprite = wide ? Face : narrow.Sprite;
    }
}
