using Engine.Content;
using Engine.Scenes;

namespace Engine.Physics;

/// <summary>A component that is notified when a collider enters or leaves the volume on its object.</summary>
public interface IVolumeListener
{
    void OnEntered(Collider other);

    void OnLeft(Collider other);
}

/// <summary>A trigger: a sphere that reports to the listeners on its object, once per tick, which colliders have entered or left.</summary>
public sealed class Volume : Component
{
    private readonly List<IVolumeListener> _listeners = [];

    /// <summary>The radius in world units.</summary>
    [AuthoredRange(0, 1000)]
    public float Radius { get; set; } = 0.5f;

    /// <summary>
    /// Continuous collision detection: whether the volume also detects colliders that it has passed since the last tick, in the order
    /// in which it reached them. Use this for fast projectiles.
    /// </summary>
    public bool Swept { get; set; }

    internal int Slot { get; set; } = -1;

    /// <summary>The collider of the same object, which the volume ignores.</summary>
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
