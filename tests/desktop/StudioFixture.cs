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
    private static readonly Lazy<BlockingCollection<Task>> Orders = new(Open);
    private static readonly Lazy<Studio> Studio = new(static () => new Studio());

    /// <summary>Whether this machine has what drawing needs; the checks of the project install it.</summary>
    public static bool CanDraw { get; } = !OperatingSystem.IsLinux()
        || Environment.GetEnvironmentVariable("CI") == "true"
        || (NativeLibrary.TryLoad("libEGL.so.1", out _) && NativeLibrary.TryLoad("libGL.so.1", out _));

    /// <summary>Does something with the studio on its thread.</summary>
    public T Use<T>(Func<Studio, T> work)
    {
        Task<T> order;
        // The host that the test works for must not seem to be there as well.
        using (ExecutionContext.SuppressFlow())
            order = new Task<T>(() => work(Studio.Value));
        Orders.Value.Add(order);
        return order.GetAwaiter().GetResult();
    }

    /// <summary>Takes a picture and keeps it for people to look at, named after the test.</summary>
    public Picture Take(EngineHost host, [CallerMemberName] string name = "") => Use(studio =>
    {
        using var _ = host.Enter();
        var picture = studio.Take(host);
        // Another run in the same checkout may write the same picture, or somebody look at it.
        var unfinished = Path.Combine(Folder, $"{name}.{Environment.ProcessId}.png");
        picture.Save(unfinished);
        File.Move(unfinished, Path.Combine(Folder, name + ".png"), overwrite: true);
        return picture;
    });

    /// <summary>Keeps a picture of what a screen shows, where one can be drawn.</summary>
    public void Keep(EngineHost host, [CallerMemberName] string name = "")
    {
        if (CanDraw)
            Take(host, name);
    }

    private static BlockingCollection<Task> Open()
    {
        var orders = new BlockingCollection<Task>();
        var thread = new Thread(() =>
        {
            foreach (var order in orders.GetConsumingEnumerable())
                order.RunSynchronously();
            if (Studio.IsValueCreated)
                Studio.Value.Dispose();
        })
        { IsBackground = true, Name = nameof(Studio) };
        AppDomain.CurrentDomain.ProcessExit += (_, _) =>
        {
            orders.CompleteAdding();
            thread.Join();
        };
        thread.UnsafeStart();
        return orders;
    }
}
