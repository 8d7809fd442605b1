using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>Shows a sprite, or a plain colour without one.</summary>
public sealed class Image : Graphic, IPicture
{
    /// <summary>What is shown; an area without a size takes that of its first sprite.</summary>
    public Sprite? Sprite
    {
        get;
        set
        {
            field = value;
            TakeSize();
        }
    }

    public FillMode FillMode { get; set; }

    /// <summary>The share that is shown, from 0 to 1, when the image has a fill mode.</summary>
    public float FillAmount { get; set; } = 1;

    /// <summary>Whether the sprite keeps its proportions and is centred in the area.</summary>
    public bool KeepsProportions { get; set; }

    /// <summary>Gives the area the size that the sprite was drawn for.</summary>
    public void UseNativeSize()
    {
        if (Sprite != null)
            Rectangle.Size = Sprite.Size;
    }

    internal override void Attach(SceneObject owner)
    {
        base.Attach(owner);
        TakeSize();
    }

    internal override void Draw(in Pen pen)
    {
        var area = Rectangle.Area;
        if (KeepsProportions && Sprite != null)
        {
            var half = Sprite.Size * Math.Min(area.Size.X / Sprite.Size.X, area.Size.Y / Sprite.Size.Y) / 2;
            area = new Box(area.Centre - half, area.Centre + half);
        }
        SpritePainter.Draw(pen, Sprite, area, Color, FillMode, FillAmount);
    }

    private void TakeSize()
    {
        if (Sprite != null && Object?.Rectangle is { } area && area.SizeOffset == Vector2.Zero && area.AnchorMin == area.AnchorMax)
            area.SizeOffset = Sprite.Size;
    }
}
