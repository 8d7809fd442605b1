using Engine.Desktop;
using Engine.Graphics;
using Microsoft.Xna.Framework;
using Microsoft.Xna.Framework.Graphics;

namespace Taloran.Benchmarks;

/// <summary>
/// Draws the quads of a frame with nothing but the graphics library's sprite batch. This is the baseline for the game's frame
/// times.
/// </summary>
internal sealed class BaselineRenderer
{
    private readonly SpriteBatch _batch;
    private readonly List<Part> _parts = [];

    public BaselineRenderer(GraphicsDevice device, TextureCache textures, DrawList list)
    {
        _batch = new SpriteBatch(device);
        foreach (var run in list.Batches)
        {
            var texture = textures.Get(run.Page);
            for (var quad = run.FirstQuad; quad < run.FirstQuad + run.QuadCount; quad++)
                _parts.Add(CreatePart(list.Vertices.AsSpan(4 * quad, 4), texture, device.Viewport.Height));
        }
    }

    public void Draw()
    {
        _batch.Begin(SpriteSortMode.Deferred, BlendState.AlphaBlend, TextureCache.Sampler, DepthStencilState.None, RasterizerState.CullNone);
        foreach (var part in _parts)
            _batch.Draw(part.Texture, part.Place, part.Source, part.Color, part.Angle, Vector2.Zero, part.Scale, part.Effects, 0);
        _batch.End();
    }

    /// <summary>Converts a quad to a sprite. If the corners have different colours, uses their mean.</summary>
    private static Part CreatePart(ReadOnlySpan<Vertex> corners, Texture2D texture, int height)
    {
        var (topLeft, topRight, bottomLeft) = (GetPosition(corners[0], height), GetPosition(corners[1], height), GetPosition(corners[2], height));
        var mirrored = corners[1].Texture.X < corners[0].Texture.X;
        var (right, down) = (topRight - topLeft, bottomLeft - topLeft);
        if (right.X * down.Y - right.Y * down.X < 0)
        {
            mirrored = !mirrored;
            (topLeft, right) = (topRight, -right);
        }
        var size = new Vector2(texture.Width, texture.Height);
        var (from, to) = (ToVector(corners[0].Texture) * size, ToVector(corners[3].Texture) * size);
        var (low, high) = (Vector2.Min(from, to), Vector2.Max(from, to));
        var source = new Rectangle(
            (int)MathF.Round(low.X),
            (int)MathF.Round(low.Y),
            Math.Max((int)MathF.Round(high.X - low.X), 1),
            Math.Max((int)MathF.Round(high.Y - low.Y), 1));
        var color = Vector4.Zero;
        foreach (var corner in corners)
            color += new Color(corner.Color).ToVector4() / 4;
        var scale = new Vector2(right.Length(), down.Length()) / source.Size.ToVector2();
        var effects = mirrored ? SpriteEffects.FlipHorizontally : SpriteEffects.None;
        return new Part(texture, topLeft, source, MathF.Atan2(right.Y, right.X), scale, effects, new Color(color));
    }

    private static Vector2 GetPosition(in Vertex corner, int height) => new(corner.Position.X, height - corner.Position.Y);

    private static Vector2 ToVector(System.Numerics.Vector2 vector) => new(vector.X, vector.Y);

    private readonly record struct Part(Texture2D Texture, Vector2 Place, Rectangle Source, float Angle, Vector2 Scale, SpriteEffects Effects, Color Color);
}
