using Engine.Loop;

namespace Orvalis.Platform.Purchases;

/// <summary>An event that stores its values until it has a listener, which then receives them.</summary>
/// <param name="handled">Called for each value that at least one listener has handled without an error.</param>
internal sealed class BufferedEvent<T>(Action<T>? handled = null)
{
    private readonly List<T> _buffer = [];
    private Action<T>? _listeners;

    public void Add(Action<T>? listener)
    {
        _listeners += listener;
        T[] buffered = [.. _buffer];
        _buffer.Clear();
        foreach (var value in buffered)
            Notify(listener, value);
    }

    public void Remove(Action<T>? listener) => _listeners -= listener;

    /// <summary>Removes a stored value that has been handled in another way.</summary>
    public void Discard(T value) => _buffer.Remove(value);

    public void Raise(T value)
    {
        if (_listeners == null)
            _buffer.Add(value);
        else
            Notify(_listeners, value);
    }

    private void Notify(Action<T>? listeners, T value)
    {
        var isHandled = false;
        foreach (var listener in Delegate.EnumerateInvocationList(listeners))
        {
            Action<T> notify = received =>
            {
                listener(received);
                isHandled = true;
            };
            notify.Raise(value);
        }
        if (isHandled)
            handled?.Invoke(value);
    }
}
