namespace Qel.Modules.Interface;

/// <summary>Takes work from any thread and runs it on a thread of its own choice.</summary>
public interface IThreadDispatcher
{
    void Dispatch(Action? action);

    /// <summary>Ends with what the function answers, or with the error it throws.</summary>
    Task<T> Dispatch<T>(Func<T> func);

    void DispatchAfter(float seconds, Action? action);
}
