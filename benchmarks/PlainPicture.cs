using Engine.Desktop;
using Engine.Graphics;
using Microsoft.Xna.Framework;
using Microsoft.Xna.Framework.Graphics;

namespace Taloran.Benchmarks;

/// <summary>The quads of a picture, drawn with the drawing library's own batches and nothing else.</summary>
internal sealed class PlainPicture(GraphicsDevice device, Textures textures)
{
    private readonly SpriteBatch _batch = new(device);
    private readonly List<Part[]> _layers = [];

    /// <summary>Takes over the quads of a list as the next layer.</summary>
    public void AddLayer(DrawList list)
    {
        var parts = new List<Part>();
        foreach (var run in list.Runs)
        {
            var texture = textures.Get(run.Page, wait: true)!;
            for (var quad = run.FirstQuad; quad < run.FirstQuad + run.QuadCount; quad++)
            {
                var (from, to) = (list.Vertices[quad * 4], list.Vertices[quad * 4 + 3]);
                var source = new Rectangle(
                    (int)MathF.Round(from.Texture.X * texture.Width), (int)MathF.Round(from.Texture.Y * texture.Height),
                    Math.Max((int)MathF.Round((to.Texture.X - from.Texture.X) * texture.Width), 1), Math.Max((int)MathF.Round((to.Texture.Y - from.Texture.Y) * texture.Height), 1));
                var place = new Vector2(from.Position.X, device.Viewport.Height - from.Position.Y);
                var size = new Vector2(to.Position.X - from.Position.X, from.Position.Y - to.Position.Y);
                parts.Add(new Part(texture, place, source, size / source.Size.ToVector2(), new Color(from.Color)));
            }
        }
        _layers.Add([.. parts]);
    }

    public void Draw()
    {
        foreach (var layer in _layers)
        {
            _batch.Begin(SpriteSortMode.Deferred, BlendState.AlphaBlend, Textures.Sampler, DepthStencilState.None, RasterizerState.CullNone);
            foreach (var part in layer)
                _batch.Draw(part.Texture, part.Place, part.Source, part.Color, 0, Vector2.Zero, part.Scale, SpriteEffects.None, 0);
            _batch.End();
        }
    }

    private readonly record struct Part(Texture2D Texture, Vector2 Place, Rectangle Source, Vector2 Scale, Color Color);
}
