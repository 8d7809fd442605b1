using Engine;
using Qel.Modules.Interface;

namespace Qel.Modules;

/// <summary>Dispatches actions to the main thread of the current host. Queues them until the host has a dispatcher.</summary>
public static class ThreadDispatcher
{
    private static readonly Slot ProcessSlot = new();

    public static IThreadDispatcher defaultDispatcher
    {
        get => HostSlot.Dispatcher;
        set => HostSlot.Dispatcher = value;
    }

    private static Slot HostSlot => EngineHost.Current?.Service<Slot>() ?? ProcessSlot;

    public static void Dispatch(Action? action) => defaultDispatcher.Dispatch(action);

    public static Task<T> Dispatch<T>(Func<T> func) => defaultDispatcher.Dispatch(func);

    public static void DispatchAfter(float seconds, Action? action) => defaultDispatcher.DispatchAfter(seconds, action);

    /// <summary>Passes queued actions to a host's new dispatcher, including those that were dispatched without a current host.</summary>
    internal static void Install(IThreadDispatcher dispatcher)
    {
        foreach (var slot in new[] { ProcessSlot, HostSlot })
        {
            if (slot.Dispatcher is LazyDispatcher waiting)
                waiting.SetDispatcher(dispatcher);
        }
    }

    private sealed class Slot
    {
        public IThreadDispatcher Dispatcher { get; set; } = new LazyDispatcher();
    }
}
