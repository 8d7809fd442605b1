using Engine;

namespace Orvalis.Platform.Threading;

/// <summary>Runs work on the thread pool and calls back on the host's own thread, for games that do not await it.</summary>
public sealed class TaskDispatcher(EngineHost host)
{
    /// <param name="completion">Gets the work as it ended: well, with an error or cancelled.</param>
    public void Dispatch(Func<Task> action, Action<Task>? completion) => CallBackWhenDone(Task.Run(action), completion);

    /// <inheritdoc cref="Dispatch(Func{Task}, Action{Task})"/>
    public void Dispatch<T>(Func<Task<T>> action, Action<Task<T>>? completion) => CallBackWhenDone(Task.Run(action), completion);

    /// <param name="failure">Hears of cancelled work; an error is logged.</param>
    public void Dispatch(Func<Task> action, Action? success, Action? failure) => Dispatch(action, task =>
    {
        if (!task.IsCanceled)
            task.GetAwaiter().GetResult();
        (task.IsCanceled ? failure : success)?.Invoke();
    });

    /// <param name="completion">Gets the result; if there is none, the reason is logged.</param>
    public void Dispatch<T>(Func<Task<T>> action, Action<T>? completion) => Dispatch(action, (Task<T> task) =>
    {
        var result = task.GetAwaiter().GetResult();
        completion?.Invoke(result);
    });

    /// <summary>Does work whose result is an error, or null when all went well.</summary>
    public void Dispatch<T>(Func<Task<T?>> action, Action? success, Action<T>? failure) where T : class => Dispatch(action, (T? error) =>
    {
        if (error == null)
            success?.Invoke();
        else
            failure?.Invoke(error);
    });

    /// <summary>Does work that brings a result or else an error.</summary>
    public void Dispatch<T1, T2>(Func<Task<(T1 Result, T2? Error)>> action, Action<T1>? success, Action<T2>? failure) where T2 : class => Dispatch(action, ((T1 Result, T2? Error) outcome) =>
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
