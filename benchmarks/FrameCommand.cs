using System.Diagnostics;
using Engine;
using Engine.Desktop;
using Engine.Graphics;
using Engine.Interface;
using Engine.Scenes;
using Microsoft.Xna.Framework.Graphics;

namespace Taloran.Benchmarks;

/// <summary>Measures a frame of the game against the same picture drawn plainly, one after the other in turns.</summary>
internal static class FrameCommand
{
    private const int WarmUp = 60;
    private const int Rounds = 300;

    public static void Run(string[] arguments)
    {
        using var studio = new Studio();
        Measure(studio, "battle", Field.Build);
        Measure(studio, "menu", Menu.Build);
    }

    /// <param name="build">Builds what is shown and answers the names of the objects in each layer, lowest first.</param>
    private static void Measure(Studio studio, string name, Func<EngineHost, string[]> build)
    {
        using var host = new EngineHost();
        var layers = build(host);
        var size = host.Display.Size;
        using var target = new RenderTarget2D(studio.Device, (int)size.X, (int)size.Y);
        studio.Device.SetRenderTarget(target);
        var list = new DrawList();
        for (var i = 0; i < 60; i++)
            host.Advance(1 / 60.0);
        var plain = new PlainPicture(studio.Device, studio.Painter.Textures);
        foreach (var layer in layers)
        {
            ShowOnly(host, layer);
            host.Draw(list);
            plain.AddLayer(list);
        }
        ShowOnly(host, null);

        Compare(studio, host, name, plain);

        studio.Device.SetRenderTarget(target);
        var (ours, theirs, bytes) = (new List<double>(), new List<double>(), new List<double>());
        for (var round = 0; round < WarmUp + Rounds; round++)
        {
            if (round == WarmUp)
                (ours, theirs, bytes) = (new List<double>(Rounds), new List<double>(Rounds), new List<double>(Rounds));
            var (before, start) = (GC.GetAllocatedBytesForCurrentThread(), Stopwatch.GetTimestamp());
            // Everything does its work, but nothing moves: both ways go on showing the same.
            host.Advance(0);
            host.Draw(list);
            studio.Painter.Draw(list);
            var allocated = GC.GetAllocatedBytesForCurrentThread() - before;
            studio.Finish();
            ours.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
            bytes.Add(allocated);
            start = Stopwatch.GetTimestamp();
            plain.Draw();
            studio.Finish();
            theirs.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
        }
        studio.Device.SetRenderTarget(null);
        var (ourTime, plainTime) = (ours.Median(), theirs.Median());
        Console.WriteLine(FormattableString.Invariant($"{list.QuadCount} quads in {list.Runs.Length} draw calls"));
        Console.WriteLine(FormattableString.Invariant($"frame {name}_ms {ourTime:0.00} plain_ms {plainTime:0.00} ratio {ourTime / plainTime:0.00} bytes {bytes.Median()}"));
    }

    /// <summary>Figures mean nothing unless both ways show the same.</summary>
    private static void Compare(Studio studio, EngineHost host, string name, PlainPicture plain)
    {
        var folder = Path.Combine(Path.GetDirectoryName(ContentFolder.Path)!, "artifacts", "pictures");
        var (picture, plainPicture) = (studio.Take(host), studio.Take(host.Display.Size, plain.Draw));
        picture.Save(Path.Combine(folder, $"benchmark_{name}.png"));
        plainPicture.Save(Path.Combine(folder, $"benchmark_{name}_plain.png"));
        if (picture.DifferenceTo(plainPicture) is > 0.002f and var difference)
            throw new InvalidOperationException(FormattableString.Invariant($"The two pictures of '{name}' in {folder} differ by {difference:0.0000}."));
    }

    private static void ShowOnly(EngineHost host, string? layer)
    {
        var components = new List<Component>();
        foreach (var root in host.MainScene.Roots)
            root.CollectBelow(components);
        foreach (var component in components)
        {
            var shown = layer == null || component.Object.Name == layer;
            if (component is Graphic or SpriteRenderer)
                component.Enabled = shown;
            else if (component is ParticleSystem particles)
                particles.Color = particles.EndColor = Color.White.WithAlpha(shown ? 1 : 0);
        }
    }
}
