using System.Collections;

namespace Taloran.Shared.Game.Util;

/// <summary>
/// An insertion-ordered set for few members. It can be modified while it is enumerated: removed members are skipped immediately, and
/// added ones only appear in the next enumeration.
/// </summary>
public sealed class LiveSet<T>(int capacity = 0) : LiveView<T>(capacity) where T : class
{
    /// <summary>Adds a member. Returns false if it is already in the set.</summary>
    public bool Add(T member) => AddMember(member);

    /// <summary>Removes a member. Returns false if it is not in the set.</summary>
    public bool Remove(T member) => RemoveMember(member);

    public void Clear() => ClearMembers();
}

/// <summary>A read-only view of a <see cref="LiveSet{T}"/>, or of all entities of one type in a registry.</summary>
public abstract class LiveView<T>(int capacity = 0) : IReadOnlyCollection<T> where T : class
{
    private T[] _members = capacity == 0 ? [] : new T[capacity];

    // The insertion number of each member, in ascending order. Enumerators use it to find their position again after a removal.
    private int[] _insertions = capacity == 0 ? [] : new int[capacity];
    private int _nextInsertion;
    private int _version;

    public int Count { get; private set; }

    /// <summary>A counter that increases with each change.</summary>
    public int ChangeCount => _nextInsertion + _version;

    /// <summary>The members, without the cost of an enumerator. The set must not change while the span is in use.</summary>
    public ReadOnlySpan<T> Members => _members.AsSpan(0, Count);

    public bool Contains(T member) => IndexOf(member) >= 0;

    public Enumerator GetEnumerator() => new(this);

    IEnumerator<T> IEnumerable<T>.GetEnumerator() => GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    private protected bool AddMember(T member)
    {
        if (Contains(member))
            return false;
        if (Count == _members.Length)
        {
            var newCapacity = Math.Max(4, Count * 2);
            Array.Resize(ref _members, newCapacity);
            Array.Resize(ref _insertions, newCapacity);
        }
        _members[Count] = member;
        _insertions[Count++] = _nextInsertion++;
        return true;
    }

    private protected bool RemoveMember(T member)
    {
        var index = IndexOf(member);
        if (index < 0)
            return false;
        Count--;
        Array.Copy(_members, index + 1, _members, index, Count - index);
        Array.Copy(_insertions, index + 1, _insertions, index, Count - index);
        _members[Count] = null!;
        _version++;
        return true;
    }

    private protected void ClearMembers()
    {
        Array.Clear(_members, 0, Count);
        Count = 0;
        _version++;
    }

    /// <summary>Returns the index of the first member with at least this insertion number. Uses a binary search.</summary>
    private int FindInsertion(int insertion)
    {
        var found = Array.BinarySearch(_insertions, 0, Count, insertion);
        return found < 0 ? ~found : found;
    }

    private int IndexOf(T member)
    {
        for (var i = 0; i < Count; i++)
        {
            if (ReferenceEquals(_members[i], member))
                return i;
        }
        return -1;
    }

    public struct Enumerator : IEnumerator<T>
    {
        private readonly LiveView<T> _set;
        private readonly int _endInsertion;
        private int _version;
        private int _next;
        private int _end;
        private int _insertion;

        internal Enumerator(LiveView<T> set)
        {
            _set = set;
            _endInsertion = set._nextInsertion;
            _version = set._version;
            _end = set.Count;
            _insertion = -1;
            Current = null!;
        }

        public T Current { get; private set; }

        readonly object IEnumerator.Current => Current;

        public bool MoveNext()
        {
            if (_version != _set._version)
                Reposition();
            if (_next >= _end)
                return false;
            _insertion = _set._insertions[_next];
            Current = _set._members[_next++];
            return true;
        }

        public readonly void Dispose()
        {
        }

        void IEnumerator.Reset() => this = new Enumerator(_set);

        /// <summary>Moves to the position after the last visited member, which may have been removed.</summary>
        private void Reposition()
        {
            _version = _set._version;
            _next = _set.FindInsertion(_insertion + 1);
            _end = _set.FindInsertion(_endInsertion);
        }
    }
}
