using Engine.Graphics;
using Microsoft.Xna.Framework;
using Microsoft.Xna.Framework.Graphics;

namespace Engine.Desktop;

/// <summary>Hands a list of quads to the graphics card in one piece and draws it run by run.</summary>
public sealed class Painter : IDisposable
{
    private readonly GraphicsDevice _device;
    private readonly SpriteEffect _effect;
    private readonly VertexDeclaration _layout = new(
        new VertexElement(0, VertexElementFormat.Vector3, VertexElementUsage.Position, 0),
        new VertexElement(12, VertexElementFormat.Color, VertexElementUsage.Color, 0),
        new VertexElement(16, VertexElementFormat.Vector2, VertexElementUsage.TextureCoordinate, 0));
    private DynamicVertexBuffer? _vertices;
    private IndexBuffer? _indices;

    public Painter(GraphicsDevice device)
    {
        _device = device;
        _effect = new SpriteEffect(device);
        Textures = new Textures(device);
    }

    public Textures Textures { get; }

    /// <summary>Draws a list onto the current target.</summary>
    /// <param name="complete">Whether to wait for pages that are still being decoded.</param>
    public void Draw(DrawList list, bool complete = false)
    {
        if (list.QuadCount == 0)
            return;
        var runs = list.Runs;
        Load(list);
        _device.BlendState = BlendState.AlphaBlend;
        _device.DepthStencilState = DepthStencilState.None;
        _device.RasterizerState = RasterizerState.CullNone;
        _device.SamplerStates[0] = Textures.Sampler;
        // The list counts upwards from the bottom, the effect downwards from the top.
        _effect.TransformMatrix = Matrix.CreateScale(1, -1, 1) * Matrix.CreateTranslation(0, _device.Viewport.Height, 0);
        _effect.CurrentTechnique.Passes[0].Apply();
        _device.SetVertexBuffer(_vertices);
        _device.Indices = _indices;
        foreach (var run in runs)
        {
            if (Textures.Get(run.Page, complete) is not { } texture)
                continue;
            _device.Textures[0] = texture;
            _device.DrawIndexedPrimitives(PrimitiveType.TriangleList, 0, run.FirstQuad * 6, run.QuadCount * 2);
        }
    }

    public void Dispose()
    {
        _vertices?.Dispose();
        _indices?.Dispose();
        _effect.Dispose();
        Textures.Dispose();
    }

    private void Load(DrawList list)
    {
        if (_vertices == null || _vertices.VertexCount < list.Buffer.Length)
        {
            _vertices?.Dispose();
            _indices?.Dispose();
            _vertices = new DynamicVertexBuffer(_device, _layout, list.Buffer.Length, BufferUsage.WriteOnly);
            _indices = new IndexBuffer(_device, IndexElementSize.ThirtyTwoBits, list.Buffer.Length / 4 * 6, BufferUsage.WriteOnly);
            _indices.SetData(Enumerable.Range(0, list.Buffer.Length / 4).SelectMany(quad => new[] { 0, 1, 2, 0, 2, 3 }.Select(corner => quad * 4 + corner)).ToArray());
        }
        _vertices.SetData(list.Buffer, 0, list.Vertices.Length, SetDataOptions.Discard);
    }
}
