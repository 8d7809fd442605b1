using Engine.Navigation;
using Engine.Physics;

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

    public PhysicsSpace Physics { get; } = new();

    public NavigationSpace Navigation { get; } = new();

    /// <summary>The objects without a parent, in drawing order.</summary>
    public IReadOnlyList<SceneObject> Roots => _roots;

    /// <summary>Whether first-frame hooks wait for the next <see cref="Tick"/> instead of the next step or frame.</summary>
    public bool HoldsStarts { get; set; }

    /// <summary>Seconds by which agents and volumes move on at the end of this fixed step.</summary>
    internal float DueTick { get; private set; }

    /// <summary>
    /// Called by a clock in its fixed step: held first-frame hooks run right after the clocks, and at the end of the step
    /// agents walk for that long and volumes report who came and went.
    /// </summary>
    public void Tick(float seconds) => DueTick = seconds;

    internal void FinishTick()
    {
        if (DueTick <= 0)
            return;
        Navigation.Tick(DueTick);
        Physics.Tick();
        DueTick = 0;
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
