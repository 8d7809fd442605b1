using Engine.Loop;

namespace Orvalis.Platform.Purchases;

/// <summary>A buffered event: the first listener gets what happened before anybody listened.</summary>
/// <param name="taken">Hears what at least one listener has taken without an error.</param>
internal sealed class BufferedEvent<T>(Action<T>? taken = null)
{
    private readonly List<T> _unheard = [];
    private Action<T>? _listeners;

    public void Add(Action<T>? listener)
    {
        _listeners += listener;
        T[] unheard = [.. _unheard];
        _unheard.Clear();
        foreach (var value in unheard)
            Tell(listener, value);
    }

    public void Remove(Action<T>? listener) => _listeners -= listener;

    /// <summary>Keeps something from the first listener that has been taken otherwise.</summary>
    public void Forget(T value) => _unheard.Remove(value);

    public void Raise(T value)
    {
        if (_listeners == null)
            _unheard.Add(value);
        else
            Tell(_listeners, value);
    }

    private void Tell(Action<T>? listeners, T value)
    {
        var isTaken = false;
        foreach (var listener in Delegate.EnumerateInvocationList(listeners))
        {
            Action<T> tell = told =>
            {
                listener(told);
                isTaken = true;
            };
            tell.Raise(value);
        }
        if (isTaken)
            taken?.Invoke(value);
    }
}
