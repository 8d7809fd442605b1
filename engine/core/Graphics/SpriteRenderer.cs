using System.Numerics;
using Engine.Scenes;

namespace Engine.Graphics;

/// <summary>Shows a sprite in the world. It faces the camera, and its origin is at the object's position.</summary>
public sealed class SpriteRenderer : Component, IStageItem, ISpriteComponent
{
    public Sprite? Sprite { get; set; }

    public Color Color { get; set; } = Color.White;

    /// <summary>A colour that is added on top of the sprite, in the same shape, like the light of a flash.</summary>
    public Color Glow { get; set; } = Color.Clear;

    /// <summary>Whether the sprite is mirrored horizontally around its origin.</summary>
    public bool FlipX { get; set; }

    /// <summary>The size in world units to which the sprite is stretched, or 0 for its own size.</summary>
    public Vector2 Size { get; set; }

    public FillMode FillMode { get; set; }

    /// <summary>The visible fraction, from 0 to 1, if there is a fill mode.</summary>
    public float FillAmount { get; set; } = 1;

    /// <summary>Items in higher layers cover those in lower ones. Within a layer, nearer items cover those farther away.</summary>
    public int Layer { get; set; }

    /// <summary>An offset towards the camera that only affects the drawing order. It lets the sprite cover items in front of its object.</summary>
    public float Lead { get; set; }

    float IStageItem.Depth => Object.Position.Z - Lead;

    /// <summary>Returns the area in pixels that the sprite covers, ignoring its rotation.</summary>
    public Box GetBounds(Camera camera) => Sprite == null ? default : GetPixelArea(Sprite, camera.ToScreen(Object.Position), camera.Scale);

    void IStageItem.Draw(DrawList drawList, Camera camera, float scale)
    {
        if (Sprite is not { } sprite || Color.A <= 0 && Glow.A <= 0)
            return;
        var position = camera.Project(Object.Position, scale);
        var rotation = Object.Rotation;
        if (rotation.Z == 0 && Size == default && FillMode == FillMode.None)
        {
            var box = GetPixelArea(sprite, position, scale);
            var part = sprite.Area;
            if (FlipX)
                part = new Box(part.Min with { X = part.Max.X }, part.Max with { X = part.Min.X });
            if (Color.A > 0)
                drawList.Add(sprite.Page, box, part, DrawList.Pack(Color));
            if (Glow.A > 0)
                drawList.Add(sprite.Page, box, part, DrawList.Pack(Glow) & 0xFFFFFF);
            return;
        }
        var size = Object.Scale * scale;
        var (sin, cos) = MathF.SinCos(2 * MathF.Atan2(rotation.Z, rotation.W));
        var mirror = FlipX ? -1 : 1;
        var transform = new Matrix3x2(cos * size.X * mirror, sin * size.X * mirror, -sin * size.Y, cos * size.Y, position.X, position.Y);
        if (Color.A > 0)
            SpritePainter.Draw(new Pen(drawList, transform, 1, scale), sprite, GetLocalArea(sprite), Color, FillMode, FillAmount);
        if (Glow.A > 0)
            SpritePainter.Draw(new Pen(drawList, transform, 1, scale, isAdditive: true), sprite, GetLocalArea(sprite), Glow, FillMode, FillAmount);
    }

    protected internal override void OnEnabled() => Host.Stage.Add(this);

    protected internal override void OnDisabled() => Host.Stage.Remove(this);

    private Box GetLocalArea(Sprite sprite)
    {
        var size = Size == default ? sprite.Size : Size;
        var origin = sprite.Origin / sprite.Pixels.Size * size;
        return new Box(new Vector2(-origin.X, origin.Y - size.Y), new Vector2(size.X - origin.X, origin.Y));
    }

    private Box GetPixelArea(Sprite sprite, Vector2 position, float scale)
    {
        var size = Object.Scale;
        var area = GetLocalArea(sprite);
        if (FlipX)
            area = new Box(area.Min with { X = -area.Max.X }, area.Max with { X = -area.Min.X });
        var factor = new Vector2(size.X, size.Y) * scale;
        return new Box(position + area.Min * factor, position + area.Max * factor);
    }
}
