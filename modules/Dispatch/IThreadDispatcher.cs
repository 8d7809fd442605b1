namespace Qel.Modules.Interface;

/// <summary>Accepts actions from any thread and chooses the thread that runs them.</summary>
public interface IThreadDispatcher
{
    void Dispatch(Action? action);

    /// <summary>The task completes with the function's result.</summary>
    Task<T> Dispatch<T>(Func<T> func);

    void DispatchAfter(float seconds, Action? action);
}
