using Engine.Content;
using Engine.Scenes;

namespace Engine.Physics;

/// <summary>Hears which colliders come into and leave the volume on its own object.</summary>
public interface IVolumeListener
{
    void OnEntered(Collider other);

    void OnLeft(Collider other);
}

/// <summary>A trigger: a ball of space that tells its object's listeners, once a tick, which colliders came and went.</summary>
public sealed class Volume : Component
{
    private readonly List<IVolumeListener> _listeners = [];

    /// <summary>The radius in world units.</summary>
    [AuthoredRange(0, 1000)]
    public float Radius { get; set; } = 0.5f;

    /// <summary>Continuous collision detection: whether it also notices what it passed since the last tick, in the order of its way; for things that fly fast.</summary>
    public bool Swept { get; set; }

    internal int Slot { get; set; } = -1;

    /// <summary>The collider of the same object, which the volume does not notice.</summary>
    internal Collider? OwnCollider { get; private set; }

    protected internal override void OnCreated()
    {
        OwnCollider = Get<Collider>();
        foreach (var component in Object.Components)
        {
            if (component is IVolumeListener listener)
                _listeners.Add(listener);
        }
    }

    protected internal override void OnEnabled() => Scene.Physics.Add(this);

    protected internal override void OnDisabled() => Scene.Physics.Remove(this);

    protected internal override void OnSceneChanged(Scene previous)
    {
        if (!previous.Physics.Remove(this))
            return;
        Scene.Physics.Add(this);
    }

    internal void ReportEntered(Collider other)
    {
        foreach (var listener in _listeners)
        {
            try
            {
                listener.OnEntered(other);
            }
            catch (Exception error)
            {
                Host.Report(error, listener);
            }
        }
    }

    internal void ReportLeft(Collider other)
    {
        foreach (var listener in _listeners)
        {
            try
            {
                listener.OnLeft(other);
            }
            catch (Exception error)
            {
                Host.Report(error, listener);
            }
        }
    }
}
