using Engine.Graphics;
using Engine.Interface;
using Microsoft.Xna.Framework;
using Microsoft.Xna.Framework.Graphics;

namespace Engine.Desktop;

/// <summary>Off-screen rendering: takes screenshots of a host. Works without a display.</summary>
public sealed class OffscreenRenderer : IDisposable
{
    private readonly HiddenGame _game;
    private readonly DrawList _list = new();

    public OffscreenRenderer()
    {
        _game = new HiddenGame();
        _game.RunOneFrame();
        Painter = new Painter(_game.GraphicsDevice, new TextureCache());
    }

    public GraphicsDevice Device => _game.GraphicsDevice;

    public Painter Painter { get; }

    /// <summary>Waits until the graphics card has finished drawing so that the time can be measured.</summary>
    public void Finish() => Sdl.FinishDrawing();

    /// <summary>Takes a screenshot of what a host shows now, at the size of its display.</summary>
    public Screenshot Capture(EngineHost host)
    {
        var size = host.Display.Size;
        return Capture(size, () =>
        {
            host.Interface.Arrange();
            host.Draw(_list);
            Painter.Draw(_list);
        });
    }

    /// <summary>Takes a screenshot of everything that the given function draws.</summary>
    public Screenshot Capture(System.Numerics.Vector2 size, Action draw)
    {
        using var target = new RenderTarget2D(
            Device, (int)size.X, (int)size.Y, false, SurfaceFormat.Color, DepthFormat.None, 0, RenderTargetUsage.PreserveContents);
        Device.SetRenderTarget(target);
        Device.Clear(Microsoft.Xna.Framework.Color.Black);
        draw();
        Device.SetRenderTarget(null);
        var pixels = new Microsoft.Xna.Framework.Color[target.Width * target.Height];
        target.GetData(pixels);
        return new Screenshot(target.Width, pixels);
    }

    public void Dispose()
    {
        Painter.Dispose();
        _game.Dispose();
    }

    private sealed class HiddenGame : Game
    {
        public HiddenGame()
        {
            _ = new GraphicsDeviceManager(this) { GraphicsProfile = GraphicsProfile.HiDef, PreferredBackBufferWidth = 16, PreferredBackBufferHeight = 16 };
        }
    }
}
