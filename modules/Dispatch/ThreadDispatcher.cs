using Engine;
using Qel.Modules.Interface;

namespace Qel.Modules;

/// <summary>Hands work to the main thread of the current host, or keeps it until that has its dispatcher.</summary>
public static class ThreadDispatcher
{
    private static readonly Slot Process = new();

    public static IThreadDispatcher defaultDispatcher
    {
        get => Own.Dispatcher;
        set => Own.Dispatcher = value;
    }

    private static Slot Own => EngineHost.Current?.Service<Slot>() ?? Process;

    public static void Dispatch(Action? action) => defaultDispatcher.Dispatch(action);

    public static Task<T> Dispatch<T>(Func<T> func) => defaultDispatcher.Dispatch(func);

    public static void DispatchAfter(float seconds, Action? action) => defaultDispatcher.DispatchAfter(seconds, action);

    private sealed class Slot
    {
        public IThreadDispatcher Dispatcher { get; set; } = new LazyDispatcher();
    }
}
