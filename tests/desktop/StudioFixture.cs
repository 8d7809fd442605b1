using System.Collections.Concurrent;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Engine.Desktop;

namespace Engine.Tests;

/// <summary>
/// Takes screenshots for tests. The renderer can only be used on one thread, which all tests in the process share.
/// </summary>
public sealed class StudioFixture
{
    private static readonly string Folder = Path.Combine(Path.GetDirectoryName(ContentFolder.Path)!, "artifacts", "pictures");
    private static readonly Lazy<BlockingCollection<Task>> Tasks = new(Open);
    private static readonly Lazy<OffscreenRenderer> Renderer = new(static () => new OffscreenRenderer());

    /// <summary>
    /// Whether this computer has the libraries for drawing. Always true in CI so that tests fail there instead of being skipped.
    /// </summary>
    public static bool CanDraw { get; } = !OperatingSystem.IsLinux()
        || Environment.GetEnvironmentVariable("CI") == "true"
        || (NativeLibrary.TryLoad("libEGL.so.1", out _) && NativeLibrary.TryLoad("libGL.so.1", out _));

    /// <summary>Runs a function with the renderer, on the renderer's thread.</summary>
    public T Run<T>(Func<OffscreenRenderer, T> work)
    {
        Task<T> task;
        // The renderer's thread must not inherit the test's current host.
        using (ExecutionContext.SuppressFlow())
            task = new Task<T>(() => work(Renderer.Value));
        Tasks.Value.Add(task);
        return task.GetAwaiter().GetResult();
    }

    /// <summary>Takes a screenshot and also saves it under the name of the test.</summary>
    public Screenshot TakeScreenshot(EngineHost host, [CallerMemberName] string name = "") => Run(renderer =>
    {
        using var _ = host.Enter();
        var screenshot = renderer.Capture(host);
        // Another run in the same checkout may be writing the same file, or someone may be viewing it.
        var unfinished = Path.Combine(Folder, $"{name}.{Environment.ProcessId}.png");
        screenshot.Save(unfinished);
        File.Move(unfinished, Path.Combine(Folder, name + ".png"), overwrite: true);
        return screenshot;
    });

    /// <summary>Saves a screenshot of a host, if this computer can draw.</summary>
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
