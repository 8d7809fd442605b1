namespace Engine.Scenes;

/// <summary>A named set of scene objects that lives and is unloaded as one, with physics and navigation of its own.</summary>
public sealed class Scene
{
    private readonly List<SceneObject> _roots = [];

    internal Scene(EngineHost host, string name)
    {
        Host = host;
        Name = name;
    }

    public EngineHost Host { get; }

    public string Name { get; }

    /// <summary>The objects without a parent, in drawing order.</summary>
    public IReadOnlyList<SceneObject> Roots => _roots;

    /// <summary>Whether first-frame hooks wait until <see cref="StartWaiting"/> instead of running with the next step or frame.</summary>
    public bool HoldsStarts { get; set; }

    /// <summary>Runs the first-frame hooks that this scene holds back.</summary>
    public void StartWaiting() => Host.Loop.StartWaiting(this);

    internal void AddRoot(SceneObject root) => _roots.Add(root);

    internal void RemoveRoot(SceneObject root) => _roots.Remove(root);

    internal void MoveRoot(SceneObject root, int index)
    {
        _roots.Remove(root);
        _roots.Insert(Math.Clamp(index, 0, _roots.Count), root);
    }

    internal int IndexOf(SceneObject root) => _roots.IndexOf(root);
}
