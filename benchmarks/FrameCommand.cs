using System.Diagnostics;
using Engine;
using Engine.Desktop;
using Engine.Graphics;
using Engine.Interface;
using Logging;
using Microsoft.Xna.Framework.Graphics;

namespace Taloran.Benchmarks;

/// <summary>Compares the time for a frame of the game with the time for drawing the same image in the simplest way.</summary>
internal static class FrameCommand
{
    private const int WarmUp = 60;
    private const int Rounds = 300;

    public static void Run(string[] arguments)
    {
        ArgumentReader.ExpectNone(arguments);
        using var renderer = new OffscreenRenderer();
        var menu = Measure(renderer, "menu", MenuScene.Build);
        var battle = Measure(renderer, "battle", BattleScene.Build);
        Console.WriteLine(FormattableString.Invariant(
            $"frame menu_ms {menu.Ours:0.00} plain_ms {menu.Plain:0.00} ratio {menu.Ours / menu.Plain:0.00} bytes {menu.Bytes} battle_ms {battle.Ours:0.00} battle_plain_ms {battle.Plain:0.00} battle_ratio {battle.Ours / battle.Plain:0.00} battle_bytes {battle.Bytes}"));
        Console.WriteLine(StartMeasurement.Run().GetAwaiter().GetResult());
    }

    private static (double Ours, double Plain, double Bytes) Measure(OffscreenRenderer renderer, string name, Action<EngineHost> build)
    {
        using var host = new EngineHost(new HostSettings { Log = new Log(null) });
        build(host);
        var size = host.Display.Size;
        using var target = new RenderTarget2D(renderer.Device, (int)size.X, (int)size.Y);
        renderer.Device.SetRenderTarget(target);
        var list = new DrawList();
        host.Draw(list);
        var plain = new BaselineRenderer(renderer.Device, renderer.Painter.Textures, list);
        Compare(renderer, host, name, plain);

        renderer.Device.SetRenderTarget(target);
        var (ours, theirs, bytes) = (new List<double>(), new List<double>(), new List<double>());
        for (var round = 0; round < WarmUp + Rounds; round++)
        {
            if (round == WarmUp)
                (ours, theirs, bytes) = (new List<double>(Rounds), new List<double>(Rounds), new List<double>(Rounds));
            var (before, start) = (GC.GetAllocatedBytesForCurrentThread(), Stopwatch.GetTimestamp());
            // No time passes, so the game continues to draw the same image.
            host.Advance(0);
            host.Draw(list);
            renderer.Painter.Draw(list);
            var allocated = GC.GetAllocatedBytesForCurrentThread() - before;
            renderer.Finish();
            ours.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
            bytes.Add(allocated);
            start = Stopwatch.GetTimestamp();
            plain.Draw();
            renderer.Finish();
            theirs.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
        }
        renderer.Device.SetRenderTarget(null);
        Console.WriteLine($"{name}: {list.QuadCount} quads in {list.Batches.Length} draw calls");
        return (ours.Median(), theirs.Median(), bytes.Median());
    }

    /// <summary>
    /// Throws if the game and the baseline draw clearly different images. Comparing their times would then be pointless.
    /// </summary>
    private static void Compare(OffscreenRenderer renderer, EngineHost host, string name, BaselineRenderer plain)
    {
        var folder = Path.Combine(Path.GetDirectoryName(ContentFolder.Path)!, "artifacts", "pictures");
        var (image, baselineImage) = (renderer.Capture(host), renderer.Capture(host.Display.Size, plain.Draw));
        image.Save(Path.Combine(folder, $"benchmark_{name}.png"));
        baselineImage.Save(Path.Combine(folder, $"benchmark_{name}_plain.png"));
        if (image.DifferenceTo(baselineImage) is > 0.004f and var difference)
            throw new InvalidOperationException(FormattableString.Invariant($"The two images of '{name}' in {folder} differ by {difference:0.0000}."));
    }
}
