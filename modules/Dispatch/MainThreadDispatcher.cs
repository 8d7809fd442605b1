using Qel.Modules.Interface;

namespace Qel.Modules;

[Obsolete("Use ThreadDispatcher.")]
public static class MainThreadDispatcher
{
    public static IThreadDispatcher defaultDispatcher => ThreadDispatcher.defaultDispatcher;

    public static void Dispatch(Action? action) => ThreadDispatcher.Dispatch(action);

    public static void DispatchAfter(float seconds, Action? action) => ThreadDispatcher.DispatchAfter(seconds, action);
}
