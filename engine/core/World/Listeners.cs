using Logging;

namespace Engine.Loop;

/// <summary>Tells the listeners of an event without depending on them: an error in one is logged, and all others still hear of it.</summary>
public static class Listeners
{
    public static void Raise(this Action? listeners) => Tell(listeners, static listener => listener());

    public static void Raise<T>(this Action<T>? listeners, T value) => Tell(listeners, listener => listener(value));

    public static void Raise<T1, T2>(this Action<T1, T2>? listeners, T1 first, T2 second) => Tell(listeners, listener => listener(first, second));

    private static void Tell<T>(T? listeners, Action<T> tell) where T : Delegate
    {
        foreach (var listener in Delegate.EnumerateInvocationList(listeners))
        {
            try
            {
                tell(listener);
            }
            catch (Exception error)
            {
                Log.Current.Write(error);
            }
        }
    }
}
