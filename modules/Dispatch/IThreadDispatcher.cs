namespace Qel.Modules.Interface;

/// <summary>Accepts actions from any thread and chooses the thread that runs them.</summary>
public interface IThreadDispatcher
{
    void Dispatch(Action? action);

    /// <summary>Completes with the result of the function, or with the error that it throws.</summary>
    Task<T> Dispatch<T>(Func<T> func);

    void DispatchAfter(float seconds, Action? action);
}
