using Engine.Services;

namespace Engine.Scenes;

/// <summary>A named set of scene objects that lives and is unloaded as one.</summary>
public sealed class Scene
{
    private readonly List<SceneObject> _roots = [];
    private readonly ServiceSet<Scene> _services;

    internal Scene(EngineHost host, string name)
    {
        Host = host;
        Name = name;
        _services = new ServiceSet<Scene>(this);
    }

    public EngineHost Host { get; }

    public string Name { get; }

    /// <summary>The objects without a parent, in drawing order.</summary>
    public IReadOnlyList<SceneObject> Roots => _roots;

    /// <summary>Whether first-frame hooks wait for the next <see cref="Tick"/> instead of the next step or frame.</summary>
    public bool DefersStarts { get; set; }

    /// <summary>Raised at the end of a fixed step with a tick, with its seconds: move on what walks by itself.</summary>
    internal event Action<float>? Moving;

    /// <summary>Raised when everybody has moved for a tick: tell who came near whom.</summary>
    internal event Action? Moved;

    /// <summary>The seconds of the tick that ends with this fixed step, or 0.</summary>
    internal float TickLength { get; private set; }

    /// <summary>How often an object has changed its layer.</summary>
    internal int LayerChanges { get; set; }

    /// <summary>
    /// Called by a clock in its fixed step: held first-frame hooks run right after the clocks, and at the end of the step
    /// agents walk for that long and volumes report who came and went.
    /// </summary>
    public void Tick(float seconds) => TickLength = seconds;

    /// <summary>The scene's own instance of a class, made when it is first asked for.</summary>
    internal T Service<T>(Func<Scene, T> make) where T : class => _services.Get(make);

    internal void FinishTick()
    {
        if (TickLength <= 0)
            return;
        Moving?.Invoke(TickLength);
        Moved?.Invoke();
        TickLength = 0;
    }

    internal void AddRoot(SceneObject root) => _roots.Add(root);

    internal void RemoveRoot(SceneObject root) => _roots.Remove(root);

    internal void MoveRoot(SceneObject root, int index)
    {
        _roots.Remove(root);
        _roots.Insert(Math.Clamp(index, 0, _roots.Count), root);
    }

    internal int IndexOf(SceneObject root) => _roots.IndexOf(root);
}
