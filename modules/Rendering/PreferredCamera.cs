using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;
using Logging;

namespace Qel.Modules;

/// <summary>Draws some layers, as seen by the camera on the same object, into separate textures that sprites can show.</summary>
public sealed class PreferredCamera : Component
{
    private const int MaxPasses = 8;

    private readonly RenderTargetPage?[] _passTargets = new RenderTargetPage?[MaxPasses];
    private Camera _camera = null!;

    /// <summary>The passes to draw. If this is null, nothing is drawn.</summary>
    public PreferredRenderSettings? ActivePreferredRenderSettings { get; set; }

    /// <summary>
    /// Returns the texture of a pass, or null if there is none. The texture is replaced when the window or the settings change its size.
    /// </summary>
    public TexturePage? GetPassTarget(int pass) => _passTargets[pass];

    protected override void OnCreated() => _camera = Require<Camera>();

    protected override void OnLateFrame()
    {
        if (ActivePreferredRenderSettings is not { Passes: var passes })
            return;
        for (var i = 0; i < MaxPasses; i++)
        {
            if (i < passes.Count)
                Draw(passes[i], ref _passTargets[i]);
            else if (_passTargets[i] != null)
                Remove(i);
        }
    }

    private void Draw(PreferredPassSettings pass, ref RenderTargetPage? target)
    {
        var size = Host.Display.Size / Math.Max(pass.Downscale, 1);
        var (width, height) = (Math.Max((int)size.X, 1), Math.Max((int)size.Y, 1));
        if (target?.Size != new Vector2(width, height))
            target = new RenderTargetPage(width, height);
        target.Draw(drawList =>
        {
            drawList.Fill(drawList.Frame, DrawList.Pack(pass.ClearColor));
            Host.Stage.Draw(drawList, _camera, pass.CullingMask.Contains);
        });
    }

    private void Remove(int pass)
    {
        Host.Log.Write(LogKind.Info, $"Removed render target for pass {pass}");
        _passTargets[pass] = null;
    }
}
