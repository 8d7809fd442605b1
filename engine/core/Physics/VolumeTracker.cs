using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Runtime.Intrinsics;

namespace Engine.Physics;

/// <summary>
/// Collision detection with bit sets and SIMD. Each volume has one bit for each collider, which stores whether the volume contains it.
/// Each tick calculates the bits again and only reports those that have changed.
/// </summary>
internal sealed class VolumeTracker
{
    private const int Lanes = 8;
    private const int WordBits = 64;

    private readonly List<Volume> _volumes = [];
    private readonly List<Change> _changes = [];
    private readonly List<Change> _reportedChanges = [];
    private readonly List<RayHit> _hits = [];
    private float[] _x = new float[WordBits];
    private float[] _y = new float[WordBits];
    private float[] _z = new float[WordBits];
    private float[] _radii = new float[WordBits];

    // The bits of all volumes: one row of 64-bit words for each volume, in the order of _volumes.
    private ulong[] _contained = [];
    private ulong[] _current = new ulong[1];
    private Vector3[] _previousPositions = [];
    private int _words = 1;

    public void Add(Collider collider)
    {
        if (collider.Slot < _words * WordBits)
            return;
        var words = _words * 2;
        var contained = new ulong[_volumes.Capacity * words];
        for (var row = 0; row < _volumes.Count; row++)
            Array.Copy(_contained, row * _words, contained, row * words, _words);
        _contained = contained;
        _words = words;
        _current = new ulong[words];
        Array.Resize(ref _x, words * WordBits);
        Array.Resize(ref _y, words * WordBits);
        Array.Resize(ref _z, words * WordBits);
        Array.Resize(ref _radii, words * WordBits);
    }

    /// <summary>Removes a collider and moves the last one to its slot. Volumes that contained the removed collider will report that it has left.</summary>
    public void Remove(Collider collider, int lastSlot)
    {
        for (var row = 0; row < _volumes.Count; row++)
        {
            var words = _contained.AsSpan(row * _words, _words);
            if (Contains(words, collider.Slot))
                _changes.Add(new Change(_volumes[row], collider, Entered: false));
            Set(words, collider.Slot, Contains(words, lastSlot));
            Set(words, lastSlot, false);
        }
    }

    public void Add(Volume volume)
    {
        volume.Slot = _volumes.Count;
        _volumes.Add(volume);
        if (_contained.Length < _volumes.Capacity * _words)
            Array.Resize(ref _contained, _volumes.Capacity * _words);
        if (_previousPositions.Length < _volumes.Capacity)
            Array.Resize(ref _previousPositions, _volumes.Capacity);
        _contained.AsSpan(volume.Slot * _words, _words).Clear();
        _previousPositions[volume.Slot] = volume.Object.Position;
    }

    public bool Remove(Volume volume)
    {
        var slot = volume.Slot;
        if (slot < 0 || slot >= _volumes.Count || _volumes[slot] != volume)
            return false;
        var last = _volumes.Count - 1;
        _contained.AsSpan(last * _words, _words).CopyTo(_contained.AsSpan(slot * _words, _words));
        _previousPositions[slot] = _previousPositions[last];
        _volumes[slot] = _volumes[last];
        _volumes[slot].Slot = slot;
        _volumes.RemoveAt(last);
        volume.Slot = -1;
        return true;
    }

    public void Report(List<Collider> colliders)
    {
        CopyColliders(colliders);
        for (var row = 0; row < _volumes.Count; row++)
        {
            var volume = _volumes[row];
            var position = volume.Object.Position;
            if (volume.Swept)
                Sweep(volume, _previousPositions[row], position, colliders);
            else
                Compare(volume, position, colliders);
            _previousPositions[row] = position;
        }
        CallListeners();
    }

    /// <summary>
    /// Reports the changes to the listeners. They are only called after all comparisons, because they may disable objects that the
    /// comparisons still need.
    /// </summary>
    private void CallListeners()
    {
        if (_changes.Count == 0)
            return;
        _reportedChanges.AddRange(_changes);
        _changes.Clear();
        foreach (var change in _reportedChanges)
        {
            if (change.Volume.Slot < 0)
                continue;
            if (change.Entered)
                change.Volume.ReportEntered(change.Collider);
            else
                change.Volume.ReportLeft(change.Collider);
        }
        _reportedChanges.Clear();
    }

    private void CopyColliders(List<Collider> colliders)
    {
        var count = colliders.Count;
        for (var i = 0; i < count; i++)
        {
            var collider = colliders[i];
            var centre = collider.WorldCentre;
            _x[i] = centre.X;
            _y[i] = centre.Y;
            _z[i] = centre.Z;
            _radii[i] = collider.Radius;
        }
        // The unused slots of the last word are infinitely far below all volumes, so no volume contains them.
        var used = (count + WordBits - 1) / WordBits * WordBits;
        _radii.AsSpan(count, used - count).Clear();
        _y.AsSpan(count, used - count).Fill(float.NegativeInfinity);
    }

    // Optimised from the first call, because unoptimised vector code is so slow that players would notice.
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private void Compare(Volume volume, Vector3 position, List<Collider> colliders)
    {
        var px = Vector256.Create(position.X);
        var py = Vector256.Create(position.Y);
        var pz = Vector256.Create(position.Z);
        var radius = Vector256.Create(volume.Radius);
        _current.AsSpan().Clear();
        for (var at = 0; at < colliders.Count; at += Lanes)
        {
            var dx = Load(_x, at) - px;
            var dy = Load(_y, at) - py;
            var dz = Load(_z, at) - pz;
            var reach = Load(_radii, at) + radius;
            var touches = Vector256.LessThanOrEqual(dx * dx + dy * dy + dz * dz, reach * reach);
            _current[at / WordBits] |= (ulong)touches.ExtractMostSignificantBits() << at % WordBits;
        }
        if (volume.OwnCollider is { Slot: >= 0 } own)
            Set(_current, own.Slot, false);
        var row = _contained.AsSpan(volume.Slot * _words, _words);
        for (var word = 0; word < row.Length; word++)
        {
            for (var changed = row[word] ^ _current[word]; changed != 0; changed &= changed - 1)
            {
                var bit = BitOperations.TrailingZeroCount(changed);
                _changes.Add(new Change(volume, colliders[word * WordBits + bit], Entered: (_current[word] >> bit & 1) != 0));
            }
            row[word] = _current[word];
        }
    }

    private void Sweep(Volume volume, Vector3 from, Vector3 to, List<Collider> colliders)
    {
        var offset = to - from;
        var distance = offset.Length();
        var unit = distance > 0 ? offset / distance : offset;
        _hits.Clear();
        foreach (var collider in colliders)
        {
            if (collider != volume.OwnCollider && PhysicsSpace.FindHitDistance(collider, from, unit, distance, volume.Radius) is { } hitDistance)
                _hits.Add(new RayHit(collider, hitDistance));
        }
        _hits.Sort();
        _current.AsSpan().Clear();
        foreach (var hit in _hits)
            Set(_current, hit.Collider.Slot, true);
        var row = _contained.AsSpan(volume.Slot * _words, _words);
        for (var slot = 0; slot < colliders.Count; slot++)
        {
            if (Contains(row, slot) && !Contains(_current, slot))
                _changes.Add(new Change(volume, colliders[slot], Entered: false));
        }
        foreach (var hit in _hits)
        {
            if (!Contains(row, hit.Collider.Slot))
                _changes.Add(new Change(volume, hit.Collider, Entered: true));
        }
        _current.CopyTo(row);
    }

    private static Vector256<float> Load(float[] values, int at) =>
        Vector256.LoadUnsafe(ref MemoryMarshal.GetArrayDataReference(values), (nuint)at);

    private static bool Contains(ReadOnlySpan<ulong> words, int slot) => (words[slot / WordBits] >> slot % WordBits & 1) != 0;

    private static void Set(Span<ulong> words, int slot, bool value)
    {
        var bit = 1ul << slot % WordBits;
        if (value)
            words[slot / WordBits] |= bit;
        else
            words[slot / WordBits] &= ~bit;
    }

    private readonly record struct Change(Volume Volume, Collider Collider, bool Entered);
}
