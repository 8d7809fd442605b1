using System.Collections;

namespace Taloran.Shared.Game.Util;

/// <summary>
/// An insertion-ordered set for few members that may be modified during enumeration: removed members are skipped at
/// once, added ones wait for the next enumeration.
/// </summary>
/// <param name="capacity">How many members it has room for from the start.</param>
public sealed class LiveSet<T>(int capacity = 0) : LiveView<T>(capacity) where T : class
{
    /// <summary>Adds a member; false when it was there already.</summary>
    public bool Add(T member) => AddMember(member);

    /// <summary>Removes a member; false when it was not there.</summary>
    public bool Remove(T member) => RemoveMember(member);

    public void Clear() => ClearMembers();
}

/// <summary>A read-only view of a <see cref="LiveSet{T}"/> or of a registry.</summary>
public abstract class LiveView<T>(int capacity = 0) : IReadOnlyCollection<T> where T : class
{
    private T[] _members = capacity == 0 ? [] : new T[capacity];

    // Each member's insertion number, ascending: it tells an enumerator where it stands after a removal.
    private int[] _insertions = capacity == 0 ? [] : new int[capacity];
    private int _nextInsertion;
    private int _version;

    public int Count { get; private set; }

    /// <summary>How many members were added or removed so far.</summary>
    public int ChangeCount => _nextInsertion + _version;

    /// <summary>The members without the cost of an enumerator; the set must not change meanwhile.</summary>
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

    /// <summary>Binary search for the first member with at least this insertion number.</summary>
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

        /// <summary>Finds the position after the member visited last, which may be gone.</summary>
        private void Reposition()
        {
            _version = _set._version;
            _next = _set.FindInsertion(_insertion + 1);
            _end = _set.FindInsertion(_endInsertion);
        }
    }
}
