using Taloran.Shared.Game.Networking.Net;
using Taloran.Shared.Game.Networking.Net.Serializer;

namespace Taloran.Shared.Game.Core;

/// <summary>A replicated value of an entity. This base class is independent of the value's type.</summary>
public abstract class Property
{
    private uint _mask;

    /// <summary>Raised after each direct write that changes the value. Replication does not raise it.</summary>
    public event Action? OnChange;

    /// <summary>Dirty flag: whether the value changed since the property was last replicated.</summary>
    public bool Dirty => (Owner.Dirty & _mask) != 0;

    public abstract Type Type { get; }

    private protected PropertySet Owner { get; private set; } = null!;

    private protected bool ReadOnly { get; private set; }

    public void ClearDirty() => Owner.ClearDirty(_mask);

    internal void Bind(PropertySet owner, uint mask)
    {
        Owner = owner;
        ReadOnly = owner.ReadOnly;
        _mask = mask;
    }

    /// <summary>Records the current value in the presentation's copy of this property.</summary>
    internal abstract void Replicate(Property target, IPropertyMirror? mirror, Team team);

    internal abstract void Write(NetworkWriter writer, IPropertySerializer serializer);

    /// <summary>Records a value from a network message, as the player of the given team sees it.</summary>
    internal abstract void Read(NetworkReader reader, IPropertySerializer serializer, IPropertyMirror? mirror, Team team, int tick);

    private protected void MarkChanged()
    {
        Owner.MarkDirty(_mask);
        OnChange?.Invoke();
    }
}

/// <summary>
/// A replicated value of an entity. In the simulation, it can be written, and only keeps its newest value. In a presentation, it is
/// read-only and returns the value at the presented time. <see cref="Record"/> adds new values there.
/// </summary>
public class Property<T>(IInterpolator<T>? interpolator = null) : Property
{
    private Curve<T> _curve = new(interpolator);

    public sealed override Type Type => typeof(T);

    public T Value
    {
        get => ReadOnly ? GetPresented() : _curve.Latest!;
        set
        {
            // Early exit: most writes repeat the current value.
            if (ReadOnly || _curve.IsLatest(value))
                return;
            _curve.Replace(Owner.Timeline.Tick, value);
            MarkChanged();
        }
    }

    /// <summary>The history of the value.</summary>
    public ref readonly Curve<T> Curve => ref _curve;

    /// <summary>Returns the value at the given time, instead of the timeline's current time.</summary>
    public T Get(int tick, float timeStep) => _curve.Get(tick, timeStep)!;

    /// <summary>Records a replicated value, without marking the property as dirty or raising <see cref="Property.OnChange"/>.</summary>
    public virtual void Record(int tick, T value) => _curve.Set(tick, value);

    // A separate method so that the getter is small enough to be inlined.
    private T GetPresented() => Get(Owner.Timeline.Tick, Owner.Timeline.TimeStep);

    internal sealed override void Replicate(Property target, IPropertyMirror? mirror, Team team) =>
        ((Property<T>)target).Record(Owner.Timeline.Tick, Mirror(Value, mirror, team));

    internal sealed override void Write(NetworkWriter writer, IPropertySerializer serializer) =>
        ((IPropertySerializer<T>)serializer).Serialize(writer, Value);

    internal sealed override void Read(NetworkReader reader, IPropertySerializer serializer, IPropertyMirror? mirror, Team team, int tick) =>
        Record(tick, Mirror(((IPropertySerializer<T>)serializer).Deserialize(reader), mirror, team));

    private static T Mirror(T value, IPropertyMirror? mirror, Team team) =>
        mirror == null ? value : ((IPropertyMirror<T>)mirror).Convert(team, value);
}
