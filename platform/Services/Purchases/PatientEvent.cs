/*
 * Stores raised values while no listener is attached and hands them, in the order raised, to the
 * next one added; with a listener present, a value goes straight through.
 */
using Engine.Loop;

namespace Orvalis.Platform.Purchases;

/// <summary>Keeps what happens before anybody listens for the first who does.</summary>
internal sealed class PatientEvent<T>
{
    private readonly List<T> _unheard = [];
    private Action<T>? _listeners;

    public void Add(Action<T>? listener)
    {
        _listeners += listener;
        // Copied and cleared before delivery, so that a listener added during these calls does not
        // receive the same values again.
        T[] unheard = [.. _unheard];
        _unheard.Clear();
        foreach (var value in unheard)
            listener.Raise(value);
    }

    public void Remove(Action<T>? listener) => _listeners -= listener;

    public void Raise(T value)
    {
        if (_listeners == null)
            _unheard.Add(value);
        else
            _listeners(value);
    }
}
