namespace Taloran.Backend.Matchmaking;

/// <summary>A sliding window: what was noted within the last while, the oldest first.</summary>
internal sealed class Recent<T>(TimeSpan length, TimeProvider clock)
{
    private readonly List<(T What, long Time)> _notes = [];

    public void Add(T what)
    {
        _notes.RemoveAll(note => !IsRecent(note.Time));
        _notes.Add((what, clock.GetTimestamp()));
    }

    public IEnumerable<T> Find(Predicate<T> condition) => _notes.Where(note => IsRecent(note.Time) && condition(note.What)).Select(static note => note.What);

    private bool IsRecent(long time) => clock.GetElapsedTime(time) < length;
}
