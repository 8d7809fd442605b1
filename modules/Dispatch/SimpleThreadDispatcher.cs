using Qel.Modules.Interface;

namespace Qel.Modules;

/// <summary>Runs immediate actions on the caller's thread, and delayed ones on the thread pool. Needs no running host.</summary>
public sealed class SimpleThreadDispatcher : IThreadDispatcher
{
    public void Dispatch(Action? action) => action?.Invoke();

    public Task<T> Dispatch<T>(Func<T> func) => Task.FromResult(func());

    public void DispatchAfter(float seconds, Action? action) => Task.Run(async () =>
    {
        await Task.Delay((int)(Math.Max(seconds, 0) * 1000));
        action?.Invoke();
    });
}
