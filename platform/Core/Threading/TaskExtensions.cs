using Engine;

namespace Orvalis.Platform.Threading;

/// <summary>Callbacks and timeouts for tasks.</summary>
public static class TaskExtensions
{
    /// <inheritdoc cref="TaskDispatcher.Dispatch(Func{Task}, Action{Task})"/>
    public static void ToCallbacks(this Task task, EngineHost host, Action<Task>? completion) => new TaskDispatcher(host).Dispatch(() => task, completion);

    /// <inheritdoc cref="TaskDispatcher.Dispatch(Func{Task}, Action, Action)"/>
    public static void ToCallbacks(this Task task, EngineHost host, Action? success, Action? failure) =>
        new TaskDispatcher(host).Dispatch(() => task, success, failure);

    /// <inheritdoc cref="TaskDispatcher.Dispatch{T}(Func{Task{T}}, Action{T})"/>
    public static void ToCallbacks<T>(this Task<T> task, EngineHost host, Action<T> completion) => new TaskDispatcher(host).Dispatch(() => task, completion);

    /// <inheritdoc cref="TaskDispatcher.Dispatch{T}(Func{Task{T}}, Action, Action{T})"/>
    public static void ToCallbacks<T>(this Task<T?> task, EngineHost host, Action? success, Action<T>? failure) where T : class =>
        new TaskDispatcher(host).Dispatch(() => task, success, failure);

    /// <inheritdoc cref="TaskDispatcher.Dispatch{T1, T2}(Func{Task{ValueTuple{T1, T2}}}, Action{T1}, Action{T2})"/>
    public static void ToCallbacks<T1, T2>(
        this Task<(T1 Result, T2? Error)> task,
        EngineHost host,
        Action<T1>? success,
        Action<T2>? failure) where T2 : class =>
        new TaskDispatcher(host).Dispatch(() => task, success, failure);

    /// <summary>
    /// Returns true if the task completes, and false if it is cancelled. Throws an <see cref="OperationCanceledException"/> if the timeout
    /// expires first.
    /// </summary>
    public static async Task<bool> WithTimeout(this Task task, int milliseconds, TimeProvider? clock = null)
    {
        using var timeout = new CancellationTokenSource(TimeSpan.FromMilliseconds(milliseconds), clock ?? TimeProvider.System);
        try
        {
            await task.WaitAsync(timeout.Token);
            return true;
        }
        catch (OperationCanceledException) when (task.IsCanceled)
        {
            return false;
        }
    }

    /// <summary>Returns the task's result. Throws an <see cref="OperationCanceledException"/> if the timeout expires first.</summary>
    public static async Task<T> WithTimeout<T>(this Task<T> task, int milliseconds, TimeProvider? clock = null)
    {
        using var timeout = new CancellationTokenSource(TimeSpan.FromMilliseconds(milliseconds), clock ?? TimeProvider.System);
        return await task.WaitAsync(timeout.Token);
    }

    /// <summary>Cancels the task if it has not completed before the timeout.</summary>
    public static TaskCompletionSource<T> WithTimeout<T>(this TaskCompletionSource<T> source, int milliseconds, TimeProvider? clock = null)
    {
        Task.Delay(TimeSpan.FromMilliseconds(milliseconds), clock ?? TimeProvider.System).ContinueWith(_ => source.TrySetCanceled(), TaskScheduler.Default);
        return source;
    }
}
