/*
 * Drives a camera on a simulated device and checks the textures its render passes draw into.
 * Settings, layers and display size are assigned first; the targets are read only after Wait has
 * run a frame. The test then swaps settings and display size to see targets resized and removed.
 */
using System.Numerics;
using Engine.Graphics;

namespace Qel.Modules.Tests;

public sealed class RenderingTests : IDisposable
{
    private readonly TestDevice _device = new();

    public void Dispose() => _device.Dispose();

    [Fact]
    public void Camera_renders_each_pass_to_a_texture_scaled_to_the_display()
    {
        var host = _device.Host;
        host.Display.Resize(new Vector2(1920, 1080));
        var eye = host.Create("Eye");
        eye.Add<Camera>();
        var camera = eye.Add<PreferredCamera>();
        var sprite = Sprite.Whole("thing", new RenderTargetPage(10, 10), pixelsPerUnit: 1);
        foreach (var layer in new[] { 1, 1, 2, 3 })
            host.Create("Thing").Add(new SpriteRenderer { Sprite = sprite, Layer = layer });
        // The mask of pass 0 lets layers 1, 1 and 3 through and drops 2, leaving three of four
        // sprites. Halving 1920x1080 gives 960x540.
        camera.ActivePreferredRenderSettings = new() { Name = "two", Passes = [new() { Downscale = 2, CullingMask = [1, 3] }, new()] };
        _device.Wait(0.1);

        var first = (RenderTargetPage)camera.GetPassTarget(0)!;
        // The background and three objects.
        Assert.Equal((new Vector2(960, 540), 4), (first.Size, first.PendingDrawList!.QuadCount));
        _device.Wait(0.1);
        // Another frame with unchanged settings must reuse the texture object.
        Assert.Same(first, camera.GetPassTarget(0));

        host.Display.Resize(new Vector2(1280, 720));
        camera.ActivePreferredRenderSettings = new() { Name = "one", Passes = [new() { Downscale = 2 }] };
        _device.Wait(0.1);
        Assert.Equal(new Vector2(640, 360), camera.GetPassTarget(0)!.Size);
        Assert.Null(camera.GetPassTarget(1));
        // Reads the last entry, so nothing may log after the removal.
        Assert.Equal("Removed render target for pass 1", _device.LogEntries[^1]);
    }
}
