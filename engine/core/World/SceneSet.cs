using System.Collections;

namespace Engine.Scenes;

/// <summary>The loaded scenes of a host, in the order in which they were loaded. Also finds and destroys the objects in them.</summary>
public sealed class SceneSet : IReadOnlyList<Scene>
{
    private readonly EngineHost _host;
    private readonly List<Scene> _scenes = [];
    private readonly Dictionary<string, List<SceneObject>> _tagged = [];
    private readonly List<SceneObject> _toDestroy = [];
    private readonly List<(SceneObject Target, double Time)> _toDestroyLater = [];

    internal SceneSet(EngineHost host) => _host = host;

    public int Count => _scenes.Count;

    public Scene this[int index] => _scenes[index];

    /// <summary>Returns the scene with the given name. Creates it if it is not loaded.</summary>
    public Scene Get(string name)
    {
        if (Find(name) is { } loaded)
            return loaded;
        var scene = new Scene(_host, name);
        _scenes.Add(scene);
        return scene;
    }

    /// <summary>Returns the scene with the given name, or null if it is not loaded.</summary>
    public Scene? Find(string name) => _scenes.Find(s => s.Name == name);

    /// <summary>Destroys a scene and everything in it. Does nothing if the scene is not loaded.</summary>
    public void Unload(string name)
    {
        if (Find(name) is not { } scene)
            return;
        _scenes.Remove(scene);
        using var _ = _host.Enter();
        while (scene.Roots.Count > 0)
            scene.Roots[^1].DestroyNow();
    }

    /// <summary>Returns the first active object with the given name, or null.</summary>
    public SceneObject? FindObject(string name)
    {
        foreach (var scene in _scenes)
        {
            foreach (var root in scene.Roots)
            {
                if (root is { Active: true, IsDying: false } && (root.Name == name ? root : root.Find(name, includeInactive: false)) is { } found)
                    return found;
            }
        }
        return null;
    }

    /// <summary>Returns the first component of the given class or interface on any active object, or null.</summary>
    public T? FindComponent<T>() where T : class
    {
        foreach (var scene in _scenes)
        {
            foreach (var root in scene.Roots)
            {
                if (root.GetBelow<T>() is { } found)
                    return found;
            }
        }
        return null;
    }

    public SceneObject? FindByTag(string tag) => _tagged.TryGetValue(tag, out var found) && found.Count > 0 ? found[0] : null;

    public IEnumerator<Scene> GetEnumerator() => _scenes.GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    internal void AddTag(string tag, SceneObject target)
    {
        if (!_tagged.TryGetValue(tag, out var found))
            _tagged.Add(tag, found = []);
        found.Add(target);
    }

    internal void RemoveTag(string tag, SceneObject target) => _tagged[tag].Remove(target);

    /// <summary>Destroys an object at the end of the frame or step, or after a number of seconds of the host's time.</summary>
    internal void DestroyLater(SceneObject target, float delay)
    {
        _host.CheckThread();
        if (delay <= 0)
            _toDestroy.Add(target);
        else
            _toDestroyLater.Add((target, _host.StepTime + delay));
    }

    internal void DestroyDue()
    {
        for (var i = _toDestroyLater.Count - 1; i >= 0; i--)
        {
            if (_toDestroyLater[i].Time > _host.StepTime + EngineHost.TimeTolerance)
                continue;
            _toDestroy.Add(_toDestroyLater[i].Target);
            _toDestroyLater.RemoveAt(i);
        }
        for (var i = 0; i < _toDestroy.Count; i++)
            _toDestroy[i].DestroyNow();
        _toDestroy.Clear();
    }

    internal void FinishTick()
    {
        for (var i = 0; i < _scenes.Count; i++)
            _scenes[i].FinishTick();
    }
}
