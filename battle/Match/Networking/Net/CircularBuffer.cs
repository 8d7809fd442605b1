using System.Collections;

namespace Taloran.Shared.Util;

/// <summary>A ring buffer that keeps the newest values, up to the given number. Enumerates them from oldest to newest.</summary>
public sealed class CircularBuffer<T>(int size) : IReadOnlyCollection<T>
{
    private readonly Queue<T> _buffer = new(size);

    public int Count => _buffer.Count;

    public void Add(T value)
    {
        if (_buffer.Count == size)
            _buffer.Dequeue();
        _buffer.Enqueue(value);
    }

    /// <summary>Fills the remaining space with the given value.</summary>
    public void Fill(T value)
    {
        while (_buffer.Count < size)
            _buffer.Enqueue(value);
    }

    public void Clear() => _buffer.Clear();

    public IEnumerator<T> GetEnumerator() => _buffer.GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}
