namespace Orvalis.Platform.Threading;

/// <summary>Says where work runs.</summary>
public enum ThreadType
{
    Main,
    Background,
}

/// <summary>Moves work between the host's own thread and the thread pool. Errors end the task, never the call.</summary>
public interface IPlatformThreading
{
    /// <summary>Runs something at once when the caller is on the right thread already, else as soon as that thread gets to it.</summary>
    Task<T> Dispatch<T>(Func<T> function, ThreadType thread = ThreadType.Main, CancellationToken token = default);

    /// <summary>Runs something after some milliseconds of the host's time.</summary>
    Task<T> DispatchAfter<T>(int milliseconds, Func<T> function, ThreadType thread = ThreadType.Main, CancellationToken token = default);
}

public static class PlatformThreadingExtensions
{
    public static Task Dispatch(this IPlatformThreading threading, Action action, ThreadType thread = ThreadType.Main, CancellationToken token = default) =>
        threading.Dispatch(() => Run(action), thread, token);

    public static Task DispatchAfter(this IPlatformThreading threading, int milliseconds, Action action, ThreadType thread = ThreadType.Main, CancellationToken token = default) =>
        threading.DispatchAfter(milliseconds, () => Run(action), thread, token);

    private static bool Run(Action action)
    {
        action();
        return true;
    }
}
