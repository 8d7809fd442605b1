using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>Shows a sprite, or a plain colour if there is none.</summary>
public sealed class Image : Graphic, ISpriteComponent
{
    /// <summary>How far shadows and glows extend beyond the area on each side.</summary>
    private const float ShadowReach = 32;

    /// <summary>The sprite to show. If the area has no size yet, it gets the size of the sprite.</summary>
    public Sprite? Sprite
    {
        get;
        set
        {
            field = value;
            AdoptSpriteSize();
        }
    }

    /// <summary>A shadow or glow behind the area, or null. It is hidden while the image is pressed.</summary>
    public Sprite? Shadow { get; set; }

    public FillMode FillMode { get; set; }

    /// <summary>The visible fraction, from 0 to 1, if there is a fill mode.</summary>
    public float FillAmount { get; set; } = 1;

    /// <summary>Whether the sprite keeps its aspect ratio and is centred in the area.</summary>
    public bool KeepsProportions { get; set; }

    /// <summary>Whether the sprite keeps its width and is repeated horizontally, as often as it fits.</summary>
    public bool Repeats { get; set; }

    /// <summary>Whether to show the pressed version of the sprite, if there is one.</summary>
    internal bool Pressed { get; set; }

    /// <summary>Resizes the area to the sprite's own size.</summary>
    public void UseNativeSize()
    {
        if (Sprite != null)
            Rectangle.Size = Sprite.Size;
    }

    internal override void Attach(SceneObject owner)
    {
        base.Attach(owner);
        AdoptSpriteSize();
    }

    internal override void Draw(in Pen pen)
    {
        var area = Rectangle.Area;
        var sprite = Pressed ? Sprite?.Pressed ?? Sprite : Sprite;
        if (Shadow != null && !Pressed)
        {
            var shadowArea = new Box(area.Min - new Vector2(ShadowReach), area.Max + new Vector2(ShadowReach));
            SpritePainter.Draw(pen, Shadow, shadowArea, Color.White.WithAlpha(Color.A), FillMode.None, 1);
        }
        if (KeepsProportions && sprite != null)
        {
            var half = sprite.Size * Math.Min(area.Size.X / sprite.Size.X, area.Size.Y / sprite.Size.Y) / 2;
            area = new Box(area.Centre - half, area.Centre + half);
        }
        if (Repeats && sprite != null)
        {
            for (var x = area.Min.X; x + sprite.Size.X <= area.Max.X; x += sprite.Size.X)
                SpritePainter.Draw(pen, sprite, new Box(new Vector2(x, area.Min.Y), new Vector2(x + sprite.Size.X, area.Max.Y)), Color, FillMode, FillAmount);
            return;
        }
        SpritePainter.Draw(pen, sprite, area, Color, FillMode, FillAmount);
    }

    private void AdoptSpriteSize()
    {
        if (Sprite != null && Object?.Rectangle is { } area && area.SizeOffset == Vector2.Zero && area.AnchorMin == area.AnchorMax)
            area.SizeOffset = Sprite.Size;
    }
}
