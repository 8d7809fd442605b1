using System.Numerics;

namespace Engine.Scenes;

/// <summary>A node of the scene graph: a position in space with components and children.</summary>
public sealed class SceneObject
{
    private readonly List<Component> _components = [];
    private readonly List<SceneObject> _children = [];
    private bool _activeSelf;
    private bool _isComplete;
    private string? _tag;
    private Vector3 _localPosition;
    private Quaternion _localRotation = Quaternion.Identity;
    private Vector3 _localScale = Vector3.One;
    private Vector3 _position;
    private Quaternion _rotation = Quaternion.Identity;
    private Vector3 _scale = Vector3.One;
    private bool _isWorldTransformValid;

    internal SceneObject(Scene scene, string name, SceneObject? parent, bool active)
    {
        Scene = scene;
        Name = name;
        _activeSelf = active;
        if (parent == null)
        {
            scene.AddRoot(this);
            Active = active;
            return;
        }
        Parent = parent;
        parent._children.Add(this);
        Active = active && parent.Active;
    }

    public string Name { get; set; }

    public Scene Scene { get; private set; }

    public EngineHost Host => Scene.Host;

    public SceneObject? Parent { get; private set; }

    public IReadOnlyList<SceneObject> Children => _children;

    public IReadOnlyList<Component> Components => _components;

    /// <summary>The component that determines the object's position, or null if the position is set directly.</summary>
    internal Placement? Placement { get; set; }

    /// <summary>The object's layer. Physics queries can be limited to the objects of one layer.</summary>
    public string Layer
    {
        get;
        set
        {
            field = value;
            Scene.LayerChanges++;
        }
    } = "";

    public bool Destroyed { get; private set; }

    /// <summary>
    /// Whether the object will be destroyed at the end of this step or frame. Searches by name skip such objects, because a new
    /// object with the same name may already exist.
    /// </summary>
    internal bool IsDying { get; private set; }

    /// <summary>Whether the object and all of its ancestors are active. Only then do its components run.</summary>
    public bool Active { get; private set; }

    /// <summary>Whether the object itself is active, regardless of its ancestors.</summary>
    public bool ActiveSelf
    {
        get => _activeSelf;
        set
        {
            if (_activeSelf == value || Destroyed)
                return;
            Host.CheckThread();
            _activeSelf = value;
            RefreshActivity();
        }
    }

    /// <summary>A name by which the host can find this object.</summary>
    public string? Tag
    {
        get => _tag;
        set
        {
            if (_tag == value)
                return;
            if (_tag != null)
                Host.Scenes.RemoveTag(_tag, this);
            _tag = value;
            if (value != null)
                Host.Scenes.AddTag(value, this);
        }
    }

    /// <summary>The object's index among its siblings. On a canvas, later siblings are drawn on top of earlier ones.</summary>
    public int SiblingIndex
    {
        get => Parent?._children.IndexOf(this) ?? Scene.IndexOf(this);
        set
        {
            if (Parent == null)
            {
                Scene.MoveRoot(this, value);
                return;
            }
            Parent._children.Remove(this);
            Parent._children.Insert(Math.Clamp(value, 0, Parent._children.Count), this);
        }
    }

    public Vector3 LocalPosition
    {
        get
        {
            if (Placement != null)
                UpdateWorldTransform();
            return _localPosition;
        }
        set
        {
            // Skips unchanged positions, which many components set in every step.
            if (value == _localPosition && Placement == null)
                return;
            _localPosition = value;
            Placement?.MoveTo(value);
            InvalidateWorldTransform();
        }
    }

    public Quaternion LocalRotation
    {
        get => _localRotation;
        set
        {
            _localRotation = value;
            InvalidateWorldTransform();
        }
    }

    public Vector3 LocalScale
    {
        get => _localScale;
        set
        {
            _localScale = value;
            InvalidateWorldTransform();
        }
    }

    /// <summary>The position in the world.</summary>
    public Vector3 Position
    {
        get
        {
            UpdateWorldTransform();
            return _position;
        }
        set => LocalPosition = Parent == null ? value : Parent.ToLocal(value);
    }

    /// <summary>The rotation in the world.</summary>
    public Quaternion Rotation
    {
        get
        {
            UpdateWorldTransform();
            return _rotation;
        }
        set => LocalRotation = Parent == null ? value : Quaternion.Inverse(Parent.Rotation) * value;
    }

    /// <summary>The scale in the world, along the object's own axes.</summary>
    public Vector3 Scale
    {
        get
        {
            UpdateWorldTransform();
            return _scale;
        }
    }

    /// <summary>Converts a position in this object's local space to a position in the world.</summary>
    public Vector3 ToWorld(Vector3 local)
    {
        UpdateWorldTransform();
        return _position + Vector3.Transform(local * _scale, _rotation);
    }

    /// <summary>Converts a position in the world to a position in this object's local space.</summary>
    public Vector3 ToLocal(Vector3 world)
    {
        UpdateWorldTransform();
        var turned = Vector3.Transform(world - _position, Quaternion.Inverse(_rotation));
        return new Vector3(Divide(turned.X, _scale.X), Divide(turned.Y, _scale.Y), Divide(turned.Z, _scale.Z));

        static float Divide(float value, float scale) => scale == 0 ? 0 : value / scale;
    }

    /// <summary>
    /// Adds a component. If the object has already been built and is active, <see cref="Component.OnCreated"/> runs before this method
    /// returns, and the caller receives its exceptions.
    /// </summary>
    public T Add<T>() where T : Component, new() => (T)Add(new T());

    /// <summary>Adds a component that the caller has created. It must not belong to another object.</summary>
    public Component Add(Component component)
    {
        if (Placement == null && component.HookSet.Placement is { } needed)
            Add((Component)Activator.CreateInstance(needed)!);
        component.Attach(this);
        _components.Add(component);
        if (!_isComplete || !Active)
            return component;
        try
        {
            component.Create(guarded: false);
        }
        finally
        {
            component.RefreshActivity();
        }
        return component;
    }

    /// <summary>Returns the first component of the given class or interface, or null.</summary>
    public T? Get<T>() where T : class
    {
        foreach (var component in _components)
        {
            if (component is T found)
                return found;
        }
        return null;
    }

    /// <summary>Returns the first matching component on this object or its descendants, searched depth first, or null.</summary>
    public T? GetBelow<T>(bool includeInactive = false) where T : class
    {
        if (!includeInactive && !Active)
            return null;
        if (Get<T>() is { } own)
            return own;
        foreach (var child in _children)
        {
            if (child.GetBelow<T>(includeInactive) is { } found)
                return found;
        }
        return null;
    }

    /// <summary>Returns the nearest matching component on this object or its ancestors, or null.</summary>
    public T? GetAbove<T>() where T : class
    {
        for (var current = this; current != null; current = current.Parent)
        {
            if (current.Get<T>() is { } found)
                return found;
        }
        return null;
    }

    /// <summary>Adds the matching components on this object and its descendants to a list, depth first.</summary>
    public void CollectBelow<T>(List<T> found, bool includeInactive = false) where T : class
    {
        if (!includeInactive && !Active)
            return;
        foreach (var component in _components)
        {
            if (component is T match)
                found.Add(match);
        }
        foreach (var child in _children)
            child.CollectBelow(found, includeInactive);
    }

    /// <summary>Returns the first descendant with the given name, searched depth first, or null.</summary>
    public SceneObject? Find(string name, bool includeInactive = true)
    {
        foreach (var child in _children)
        {
            if (child.IsDying || (!includeInactive && !child.Active))
                continue;
            if (child.Name == name)
                return child;
            if (child.Find(name, includeInactive) is { } found)
                return found;
        }
        return null;
    }

    /// <summary>Gives the object another parent, or none, and makes it the last sibling. Does nothing if it has been destroyed.</summary>
    public void SetParent(SceneObject? parent, bool keepWorldPosition = false)
    {
        if (Destroyed)
            return;
        Host.CheckThread();
        for (var above = parent; above != null; above = above.Parent)
        {
            if (above == this)
                throw new ArgumentException($"'{Name}' cannot become a child of its own child.", nameof(parent));
        }
        var (position, rotation) = (Position, Rotation);
        Detach();
        Parent = parent;
        if (parent == null)
            Scene.AddRoot(this);
        else
        {
            parent._children.Add(this);
            ChangeScene(parent.Scene);
        }
        if (keepWorldPosition)
        {
            Position = position;
            Rotation = rotation;
        }
        InvalidateWorldTransform();
        RefreshActivity();
    }

    /// <summary>Moves the object and its descendants to another scene. Throws if the object has a parent.</summary>
    public void MoveTo(Scene scene)
    {
        if (Parent != null)
            throw new InvalidOperationException($"'{Name}' has a parent; move the parent instead.");
        if (scene == Scene || Destroyed)
            return;
        Scene.RemoveRoot(this);
        scene.AddRoot(this);
        ChangeScene(scene);
    }

    /// <summary>Destroys the object at the end of this step or frame, or after a number of seconds of the host's time. It can be used until then.</summary>
    public void Destroy(float delay = 0)
    {
        if (Destroyed)
            return;
        IsDying |= delay <= 0;
        Host.Scenes.DestroyLater(this, delay);
    }

    /// <summary>Removes and destroys a component immediately.</summary>
    public void Remove(Component component)
    {
        if (component.Object != this || component.Destroyed)
            throw new ArgumentException($"'{Name}' has no such component.", nameof(component));
        component.Detach();
        _components.Remove(component);
        component.Destroy();
    }

    public SceneObject CreateChild(string name) => Host.Create(name, Scene, this);

    /// <summary>
    /// Runs the creation hooks of a tree that has been built. If it belongs to a larger tree that is still being built, the hooks
    /// run when the larger tree is complete.
    /// </summary>
    internal void Complete()
    {
        if (Parent is { _isComplete: false })
            return;
        MarkComplete();
        CreateComponents();
        RefreshComponents();
    }

    /// <summary>Destroys the object immediately. <see cref="Destroy"/> is usually better because other code may still use the object in this frame.</summary>
    public void DestroyNow()
    {
        if (Destroyed)
            return;
        _activeSelf = false;
        RefreshActivity();
        Detach();
        DestroyTree();
    }

    private void DestroyTree()
    {
        Destroyed = true;
        // Uses indices because OnDestroyed can still create children or move them elsewhere.
        for (var i = 0; i < _children.Count; i++)
            _children[i].DestroyTree();
        for (var i = 0; i < _components.Count; i++)
            _components[i].Destroy();
        Tag = null;
    }

    private void Detach()
    {
        if (Parent == null)
            Scene.RemoveRoot(this);
        else
            Parent._children.Remove(this);
    }

    private void ChangeScene(Scene scene)
    {
        if (scene == Scene)
            return;
        var previous = Scene;
        Scene = scene;
        foreach (var component in _components)
            component.OnSceneChanged(previous);
        foreach (var child in _children)
            child.ChangeScene(scene);
    }

    private void MarkComplete()
    {
        _isComplete = true;
        foreach (var child in _children)
            child.MarkComplete();
    }

    private void CreateComponents()
    {
        if (Active)
            Visit(static component => component.Create(), static child => child.CreateComponents());
    }

    private void RefreshComponents() => Visit(static component => component.RefreshActivity(), static child => child.RefreshComponents());

    /// <summary>Visits all components and children, even if the hooks remove some of them.</summary>
    private void Visit(Action<Component> call, Action<SceneObject> visitChild)
    {
        for (var i = 0; i < _components.Count; i++)
        {
            var component = _components[i];
            call(component);
            // If the hook has removed components, the indices have shifted, so the loop starts again. Repeated calls have no effect.
            if (i >= _components.Count || _components[i] != component)
                i = -1;
        }
        for (var i = 0; i < _children.Count; i++)
        {
            var child = _children[i];
            visitChild(child);
            if (i >= _children.Count || _children[i] != child)
                i = -1;
        }
    }

    private void RefreshActivity()
    {
        if (!UpdateActive() || !_isComplete)
            return;
        CreateComponents();
        RefreshComponents();
    }

    private bool UpdateActive()
    {
        var active = _activeSelf && (Parent == null || Parent.Active);
        if (active == Active)
            return false;
        Active = active;
        foreach (var child in _children)
            child.UpdateActive();
        return true;
    }

    /// <summary>Dirty flag: discards the position, rotation and scale in the world. They are calculated again when they are needed.</summary>
    internal void InvalidateWorldTransform()
    {
        if (!_isWorldTransformValid)
            return;
        _isWorldTransformValid = false;
        foreach (var child in _children)
            child.InvalidateWorldTransform();
    }

    private void UpdateWorldTransform()
    {
        if (_isWorldTransformValid)
            return;
        _isWorldTransformValid = true;
        var unit = Placement?.UpdatePosition(ref _localPosition) ?? 1;
        if (Parent == null)
        {
            (_position, _rotation, _scale) = (_localPosition, _localRotation, _localScale * unit);
            return;
        }
        Parent.UpdateWorldTransform();
        _position = Parent._position + Vector3.Transform(_localPosition * Parent._scale, Parent._rotation);
        _rotation = Parent._rotation * _localRotation;
        _scale = Parent._scale * _localScale;
    }
}
