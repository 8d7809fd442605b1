using Engine.Graphics;
using Microsoft.Xna.Framework;
using Microsoft.Xna.Framework.Graphics;

namespace Engine.Desktop;

/// <summary>Draws a list of quads. Each batch in the list takes one draw call, or more if it is very long.</summary>
public sealed class Painter : IDisposable
{
    // The maximum number of quads in a draw call. This keeps the indices of their corners within 16 bits.
    private const int MaxQuads = 16383;

    private static readonly short[] Indices = CreateIndices();

    private static readonly VertexDeclaration Layout = new(
        new VertexElement(0, VertexElementFormat.Vector3, VertexElementUsage.Position, 0),
        new VertexElement(12, VertexElementFormat.Color, VertexElementUsage.Color, 0),
        new VertexElement(16, VertexElementFormat.Vector2, VertexElementUsage.TextureCoordinate, 0));

    private readonly GraphicsDevice _device;
    private readonly SpriteEffect _effect;

    public Painter(GraphicsDevice device, TextureCache textures)
    {
        _device = device;
        _effect = new SpriteEffect(device);
        Textures = textures;
        Textures.Device = device;
    }

    public TextureCache Textures { get; }

    /// <summary>Draws a list onto the current render target.</summary>
    public void Draw(DrawList list)
    {
        UpdateDrawnPages(list);
        _device.BlendState = BlendState.AlphaBlend;
        _device.DepthStencilState = DepthStencilState.None;
        _device.RasterizerState = RasterizerState.CullNone;
        _device.SamplerStates[0] = TextureCache.Sampler;
        // In the list, the origin is at the bottom and y points up. In the effect, it is at the top and y points down.
        _effect.TransformMatrix = Matrix.CreateScale(1, -1, 1) * Matrix.CreateTranslation(0, _device.Viewport.Height, 0);
        _effect.CurrentTechnique.Passes[0].Apply();
        var vertices = list.Vertices;
        // Decodes all new pages in parallel because the next loop waits for each of them.
        foreach (var batch in list.Batches)
            Textures.Prepare(batch.Page);
        foreach (var batch in list.Batches)
        {
            _device.Textures[0] = Textures.Get(batch.Page);
            for (var done = 0; done < batch.QuadCount; done += MaxQuads)
            {
                var count = Math.Min(batch.QuadCount - done, MaxQuads);
                _device.DrawUserIndexedPrimitives(PrimitiveType.TriangleList, vertices, (batch.FirstQuad + done) * 4, count * 4, Indices, 0, count * 2, Layout);
            }
        }
        Textures.Trim();
    }

    /// <summary>Returns the indices for two triangles per quad.</summary>
    private static short[] CreateIndices()
    {
        ReadOnlySpan<int> quad = [0, 1, 2, 1, 3, 2];
        var corners = new short[MaxQuads * quad.Length];
        for (var i = 0; i < corners.Length; i++)
            corners[i] = (short)(i / quad.Length * 4 + quad[i % quad.Length]);
        return corners;
    }

    /// <summary>Redraws render targets whose content has changed, before they are used as textures.</summary>
    private void UpdateDrawnPages(DrawList list)
    {
        foreach (var batch in list.Batches)
        {
            if (batch.Page is not RenderTargetPage page || Textures.Get(page) is not RenderTarget2D target || page.PendingDrawList is not { } drawList)
                continue;
            page.MarkDrawn();
            var previousTargets = _device.GetRenderTargets();
            _device.SetRenderTarget(target);
            _device.Clear(Microsoft.Xna.Framework.Color.Transparent);
            Draw(drawList);
            _device.SetRenderTargets(previousTargets);
        }
    }

    public void Dispose()
    {
        _effect.Dispose();
        Textures.Dispose();
    }
}
