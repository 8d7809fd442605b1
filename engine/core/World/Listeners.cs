using Logging;

namespace Engine.Loop;

/// <summary>
/// Error isolation for calls to other code. If a listener throws, the error is logged and the other listeners are still called. If a
/// callback with a result throws, the error is logged and the caller continues with its fallback value.
/// </summary>
public static class Listeners
{
    public static void Raise(this Action? listeners) => CallEach(listeners, static listener => listener());

    public static void Raise<T>(this Action<T>? listeners, T value) => CallEach(listeners, listener => listener(value));

    public static void Raise<T1, T2>(this Action<T1, T2>? listeners, T1 first, T2 second) => CallEach(listeners, listener => listener(first, second));

    /// <param name="fallback">The result if there is no callback or it throws.</param>
    public static T Ask<T>(this Func<T>? source, T fallback)
    {
        try
        {
            return source == null ? fallback : source();
        }
        catch (Exception error)
        {
            Log.Current.Write(error);
            return fallback;
        }
    }

    /// <inheritdoc cref="Ask{T}(Func{T}, T)"/>
    public static async Task<T> Ask<T>(this Func<Task<T>>? source, T fallback)
    {
        try
        {
            return source == null ? fallback : await source();
        }
        catch (Exception error)
        {
            Log.Current.Write(error);
            return fallback;
        }
    }

    private static void CallEach<T>(T? listeners, Action<T> call) where T : Delegate
    {
        foreach (var listener in Delegate.EnumerateInvocationList(listeners))
        {
            try
            {
                call(listener);
            }
            catch (Exception error)
            {
                Log.Current.Write(error);
            }
        }
    }
}
