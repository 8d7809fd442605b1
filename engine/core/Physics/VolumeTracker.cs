using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Runtime.Intrinsics;

namespace Engine.Physics;

/// <summary>
/// Collision detection with bit sets and SIMD: remembers for every volume which colliders it holds, as one bit for each. A
/// tick computes the bits anew, eight colliders at a time, and calls only where they changed.
/// </summary>
internal sealed class VolumeTracker
{
    private const int Lanes = 8;
    private const int WordBits = 64;

    private readonly List<Volume> _volumes = [];
    private readonly List<Change> _changes = [];
    private readonly List<Change> _calling = [];
    private readonly List<RayHit> _passed = [];
    private float[] _x = new float[WordBits];
    private float[] _y = new float[WordBits];
    private float[] _z = new float[WordBits];
    private float[] _radii = new float[WordBits];

    // One row of words for each volume, in the order of the volumes.
    private ulong[] _held = [];
    private ulong[] _fresh = new ulong[1];
    private Vector3[] _formerPlaces = [];
    private int _words = 1;

    public void Add(Collider collider)
    {
        if (collider.Slot < _words * WordBits)
            return;
        var words = _words * 2;
        var held = new ulong[_volumes.Capacity * words];
        for (var row = 0; row < _volumes.Count; row++)
            Array.Copy(_held, row * _words, held, row * words, _words);
        _held = held;
        _words = words;
        _fresh = new ulong[words];
        Array.Resize(ref _x, words * WordBits);
        Array.Resize(ref _y, words * WordBits);
        Array.Resize(ref _z, words * WordBits);
        Array.Resize(ref _radii, words * WordBits);
    }

    /// <summary>Forgets a collider whose place the last one takes; who held it hears that it left with the next tick.</summary>
    public void Remove(Collider collider, int lastSlot)
    {
        for (var row = 0; row < _volumes.Count; row++)
        {
            var words = _held.AsSpan(row * _words, _words);
            if (Holds(words, collider.Slot))
                _changes.Add(new Change(_volumes[row], collider, Entered: false));
            Set(words, collider.Slot, Holds(words, lastSlot));
            Set(words, lastSlot, false);
        }
    }

    public void Add(Volume volume)
    {
        volume.Slot = _volumes.Count;
        _volumes.Add(volume);
        if (_held.Length < _volumes.Capacity * _words)
            Array.Resize(ref _held, _volumes.Capacity * _words);
        if (_formerPlaces.Length < _volumes.Capacity)
            Array.Resize(ref _formerPlaces, _volumes.Capacity);
        _held.AsSpan(volume.Slot * _words, _words).Clear();
        _formerPlaces[volume.Slot] = volume.Object.Position;
    }

    public bool Remove(Volume volume)
    {
        var slot = volume.Slot;
        if (slot < 0 || slot >= _volumes.Count || _volumes[slot] != volume)
            return false;
        var last = _volumes.Count - 1;
        _held.AsSpan(last * _words, _words).CopyTo(_held.AsSpan(slot * _words, _words));
        _formerPlaces[slot] = _formerPlaces[last];
        _volumes[slot] = _volumes[last];
        _volumes[slot].Slot = slot;
        _volumes.RemoveAt(last);
        volume.Slot = -1;
        return true;
    }

    public void Report(List<Collider> colliders)
    {
        Place(colliders);
        for (var row = 0; row < _volumes.Count; row++)
        {
            var volume = _volumes[row];
            var place = volume.Object.Position;
            if (volume.Swept)
                Sweep(volume, _formerPlaces[row], place, colliders);
            else
                Compare(volume, place, colliders);
            _formerPlaces[row] = place;
        }
        Call();
    }

    /// <summary>Calls the listeners last, since they may switch off what the comparison still needs.</summary>
    private void Call()
    {
        if (_changes.Count == 0)
            return;
        _calling.AddRange(_changes);
        _changes.Clear();
        foreach (var change in _calling)
        {
            if (change.Volume.Slot < 0)
                continue;
            if (change.Entered)
                change.Volume.ReportEntered(change.Collider);
            else
                change.Volume.ReportLeft(change.Collider);
        }
        _calling.Clear();
    }

    private void Place(List<Collider> colliders)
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
        // Far below any volume, the unused places of the last word hold nothing.
        var used = (count + WordBits - 1) / WordBits * WordBits;
        _radii.AsSpan(count, used - count).Clear();
        _y.AsSpan(count, used - count).Fill(float.NegativeInfinity);
    }

    // Vectors take many times as long as plain numbers until they are compiled with care, and a first battle would notice.
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private void Compare(Volume volume, Vector3 place, List<Collider> colliders)
    {
        var px = Vector256.Create(place.X);
        var py = Vector256.Create(place.Y);
        var pz = Vector256.Create(place.Z);
        var radius = Vector256.Create(volume.Radius);
        _fresh.AsSpan().Clear();
        for (var at = 0; at < colliders.Count; at += Lanes)
        {
            var dx = Load(_x, at) - px;
            var dy = Load(_y, at) - py;
            var dz = Load(_z, at) - pz;
            var reach = Load(_radii, at) + radius;
            var touches = Vector256.LessThanOrEqual(dx * dx + dy * dy + dz * dz, reach * reach);
            _fresh[at / WordBits] |= (ulong)touches.ExtractMostSignificantBits() << at % WordBits;
        }
        if (volume.Own is { Slot: >= 0 } own)
            Set(_fresh, own.Slot, false);
        var row = _held.AsSpan(volume.Slot * _words, _words);
        for (var word = 0; word < row.Length; word++)
        {
            for (var changed = row[word] ^ _fresh[word]; changed != 0; changed &= changed - 1)
            {
                var bit = BitOperations.TrailingZeroCount(changed);
                _changes.Add(new Change(volume, colliders[word * WordBits + bit], Entered: (_fresh[word] >> bit & 1) != 0));
            }
            row[word] = _fresh[word];
        }
    }

    private void Sweep(Volume volume, Vector3 from, Vector3 to, List<Collider> colliders)
    {
        var way = to - from;
        var distance = way.Length();
        var unit = distance > 0 ? way / distance : way;
        _passed.Clear();
        foreach (var collider in colliders)
        {
            if (collider != volume.Own && PhysicsSpace.Meet(collider, from, unit, distance, volume.Radius) is { } met)
                _passed.Add(new RayHit(collider, met));
        }
        _passed.Sort();
        _fresh.AsSpan().Clear();
        foreach (var hit in _passed)
            Set(_fresh, hit.Collider.Slot, true);
        var row = _held.AsSpan(volume.Slot * _words, _words);
        for (var slot = 0; slot < colliders.Count; slot++)
        {
            if (Holds(row, slot) && !Holds(_fresh, slot))
                _changes.Add(new Change(volume, colliders[slot], Entered: false));
        }
        foreach (var hit in _passed)
        {
            if (!Holds(row, hit.Collider.Slot))
                _changes.Add(new Change(volume, hit.Collider, Entered: true));
        }
        _fresh.CopyTo(row);
    }

    private static Vector256<float> Load(float[] values, int at) =>
        Vector256.LoadUnsafe(ref MemoryMarshal.GetArrayDataReference(values), (nuint)at);

    private static bool Holds(ReadOnlySpan<ulong> words, int slot) => (words[slot / WordBits] >> slot % WordBits & 1) != 0;

    private static void Set(Span<ulong> words, int slot, bool held)
    {
        var bit = 1ul << slot % WordBits;
        if (held)
            words[slot / WordBits] |= bit;
        else
            words[slot / WordBits] &= ~bit;
    }

    private readonly record struct Change(Volume Volume, Collider Collider, bool Entered);
}
