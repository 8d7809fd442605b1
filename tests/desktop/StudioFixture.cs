using System.Collections.Concurrent;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Engine.Desktop;

namespace Engine.Tests;

/// <summary>
/// Takes pictures for tests. A driver serves a single thread, so there is one for the whole process; tests that run side by
/// side wait for each other only while something is drawn.
/// </summary>
public sealed class StudioFixture
{
    private static readonly string Folder = Path.Combine(Path.GetDirectoryName(ContentFolder.Path)!, "artifacts", "pictures");
    private static readonly Lazy<BlockingCollection<Task>> Tasks = new(Open);
    private static readonly Lazy<OffscreenRenderer> Renderer = new(static () => new OffscreenRenderer());

    /// <summary>Whether this machine has what drawing needs; the checks of the project install it.</summary>
    public static bool CanDraw { get; } = !OperatingSystem.IsLinux()
        || Environment.GetEnvironmentVariable("CI") == "true"
        || (NativeLibrary.TryLoad("libEGL.so.1", out _) && NativeLibrary.TryLoad("libGL.so.1", out _));

    /// <summary>Does something with the studio on its thread.</summary>
    public T Run<T>(Func<OffscreenRenderer, T> work)
    {
        Task<T> task;
        // The host that the test works for must not seem to be there as well.
        using (ExecutionContext.SuppressFlow())
            task = new Task<T>(() => work(Renderer.Value));
        Tasks.Value.Add(task);
        return task.GetAwaiter().GetResult();
    }

    /// <summary>Takes a picture and keeps it for people to look at, named after the test.</summary>
    public Screenshot TakeScreenshot(EngineHost host, [CallerMemberName] string name = "") => Run(renderer =>
    {
        using var _ = host.Enter();
        var screenshot = renderer.Capture(host);
        // Another run in the same checkout may write the same picture, or somebody look at it.
        var unfinished = Path.Combine(Folder, $"{name}.{Environment.ProcessId}.png");
        screenshot.Save(unfinished);
        File.Move(unfinished, Path.Combine(Folder, name + ".png"), overwrite: true);
        return screenshot;
    });

    /// <summary>Keeps a picture of what a screen shows, where one can be drawn.</summary>
    public void SaveScreenshot(EngineHost host, [CallerMemberName] string name = "")
    {
        if (CanDraw)
            TakeScreenshot(host, name);
    }

    private static BlockingCollection<Task> Open()
    {
        var tasks = new BlockingCollection<Task>();
        var thread = new Thread(() =>
        {
            foreach (var task in tasks.GetConsumingEnumerable())
                task.RunSynchronously();
            if (Renderer.IsValueCreated)
                Renderer.Value.Dispose();
        })
        { IsBackground = true, Name = nameof(Renderer) };
        AppDomain.CurrentDomain.ProcessExit += (_, _) =>
        {
            tasks.CompleteAdding();
            thread.Join();
        };
        thread.UnsafeStart();
        return tasks;
    }
}
