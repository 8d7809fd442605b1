using System.Collections;

namespace Taloran.Shared.Util;

/// <summary>Ring buffer: keeps the newest values, up to a number of them; enumerating it gives the oldest first.</summary>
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

    /// <summary>Adds one value until the buffer is full.</summary>
    public void Fill(T value)
    {
        while (_buffer.Count < size)
            _buffer.Enqueue(value);
    }

    public void Clear() => _buffer.Clear();

    public IEnumerator<T> GetEnumerator() => _buffer.GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}
