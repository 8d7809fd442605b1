using Engine;

namespace Orvalis.Platform.Threading;

/// <summary>Runs work on the thread pool and calls back on the host's main thread, for games that do not use await.</summary>
public sealed class TaskDispatcher(EngineHost host)
{
    /// <param name="completion">Receives the completed task, even if it failed or was cancelled.</param>
    public void Dispatch(Func<Task> action, Action<Task>? completion) => CallBackWhenDone(Task.Run(action), completion);

    /// <inheritdoc cref="Dispatch(Func{Task}, Action{Task})"/>
    public void Dispatch<T>(Func<Task<T>> action, Action<Task<T>>? completion) => CallBackWhenDone(Task.Run(action), completion);

    /// <param name="failure">Called if the work was cancelled. Errors are only logged.</param>
    public void Dispatch(Func<Task> action, Action? success, Action? failure) => Dispatch(action, task =>
    {
        if (!task.IsCanceled)
            task.GetAwaiter().GetResult();
        (task.IsCanceled ? failure : success)?.Invoke();
    });

    /// <param name="completion">Receives the result. Not called if the work fails or is cancelled. Errors are only logged.</param>
    public void Dispatch<T>(Func<Task<T>> action, Action<T>? completion) => Dispatch(action, (Task<T> task) =>
    {
        var result = task.GetAwaiter().GetResult();
        completion?.Invoke(result);
    });

    /// <summary>Runs work that returns an error, or null on success.</summary>
    public void Dispatch<T>(Func<Task<T?>> action, Action? success, Action<T>? failure) where T : class => Dispatch(action, (T? error) =>
    {
        if (error == null)
            success?.Invoke();
        else
            failure?.Invoke(error);
    });

    /// <summary>Runs work that returns either a result or an error.</summary>
    public void Dispatch<T1, T2>(
        Func<Task<(T1 Result, T2? Error)>> action,
        Action<T1>? success,
        Action<T2>? failure) where T2 : class => Dispatch(action, ((T1 Result, T2? Error) outcome) =>
    {
        if (outcome.Error == null)
            success?.Invoke(outcome.Result);
        else
            failure?.Invoke(outcome.Error);
    });

    private void CallBackWhenDone<T>(T task, Action<T>? completion) where T : Task
    {
        if (completion != null)
            task.ContinueWith(_ => host.Post(() => completion(task)), TaskScheduler.Default);
    }
}
