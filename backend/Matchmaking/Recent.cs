namespace Taloran.Backend.Matchmaking;

/// <summary>A sliding window: what was noted of each key within the last while, the oldest first.</summary>
internal sealed class Recent<TKey, TNote>(TimeSpan length, TimeProvider clock) where TKey : notnull
{
    private readonly Queue<(TKey Key, long Time)> _order = [];

    // An index, since whoever searches for an opponent asks of all who wait.
    private readonly Dictionary<TKey, Queue<TNote>> _notes = [];

    public IReadOnlyCollection<TNote> this[TKey key]
    {
        get
        {
            Forget();
            return _notes.GetValueOrDefault(key) ?? (IReadOnlyCollection<TNote>)[];
        }
    }

    public void Add(TKey key, TNote note)
    {
        Forget();
        if (!_notes.TryGetValue(key, out var notes))
            _notes[key] = notes = [];
        notes.Enqueue(note);
        _order.Enqueue((key, clock.GetTimestamp()));
    }

    private void Forget()
    {
        while (_order.TryPeek(out var oldest) && clock.GetElapsedTime(oldest.Time) >= length)
        {
            _order.Dequeue();
            var notes = _notes[oldest.Key];
            notes.Dequeue();
            if (notes.Count == 0)
                _notes.Remove(oldest.Key);
        }
    }
}
