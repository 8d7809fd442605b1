using System.Numerics;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>What the pointer did.</summary>
public enum PointerAction
{
    Move,
    Press,
    Release,
    Scroll,
}

/// <summary>One report of the mouse or finger, in pixels from the bottom left.</summary>
/// <param name="Scroll">Notches of the wheel, positive upwards.</param>
public readonly record struct PointerInput(PointerAction Action, Vector2 Position, float Scroll = 0);

/// <summary>What a handler learns about the pointer.</summary>
/// <param name="Target">The topmost thing under the pointer when it was pressed.</param>
/// <param name="Dragged">The object that is being dragged, or null.</param>
/// <param name="Scroll">Notches of the wheel, positive upwards.</param>
public readonly record struct PointerEvent(Vector2 Position, Vector2 Movement, Graphic? Target, SceneObject? Dragged, float Scroll = 0);

/// <summary>A component that is pressed; it gets the release wherever that happens.</summary>
public interface IPressHandler
{
    void OnPressed(PointerEvent press);

    void OnReleased(PointerEvent press);
}

/// <summary>A component that is clicked: pressed and released on it, with no drag between.</summary>
public interface IClickHandler
{
    void OnClicked(PointerEvent click);
}

/// <summary>A component that can be dragged.</summary>
public interface IDragHandler
{
    /// <summary>The pointer was pressed on it; a drag may follow.</summary>
    void OnDragPrepared(PointerEvent press)
    {
    }

    void OnDragStarted(PointerEvent drag);

    void OnDragged(PointerEvent drag);

    void OnDragEnded(PointerEvent drag);
}

/// <summary>A component on which dragged objects can be dropped.</summary>
public interface IDropHandler
{
    void OnDropped(PointerEvent drop);
}

/// <summary>A component that follows the wheel.</summary>
public interface IScrollHandler
{
    void OnScrolled(PointerEvent scroll);
}

/// <summary>
/// Mouse and touch as one pointer. Reports are taken over at the start of a frame, at most up to a change of the button,
/// so that everybody sees each press however short it was, and where the button went down and up.
/// </summary>
public sealed class Pointer
{
    // In units of the interface: a finger always trembles a little.
    private const float DragDistance = 12;

    // The slowest double click, and how far a hand slips in it.
    private const double RepeatTime = 0.4;
    private const float RepeatDistance = 30;

    // Whoever still clicks after that means what he sees.
    private const double SeriesTime = 1;
    private const float LongFrame = 0.1f;

    private readonly InterfaceRoot _root;
    private readonly Queue<PointerInput> _inputs = new();
    private Vector2 _pressPosition;
    private Graphic? _target;
    private SceneObject? _pressedObject;
    private SceneObject? _draggedObject;
    private bool _isDragging;
    private Vector2 _clickPosition;
    private double _clickTime = double.MinValue;
    private double _pressTime = double.MinValue;
    private double _maxIgnoredPause;
    private double _ignoredUntil;

    internal Pointer(InterfaceRoot root) => _root = root;

    /// <summary>The position in pixels from the bottom left.</summary>
    public Vector2 Position { get; private set; }

    /// <summary>Whether the button is down or a finger on the screen, for one frame at least.</summary>
    public bool Held { get; private set; }

    /// <summary>Whether a click is being answered at this moment: what happens now is what the player wanted.</summary>
    public bool IsClicking { get; private set; }

    /// <summary>Raised when the button goes down, with the topmost thing there, if any.</summary>
    public event Action<Graphic?>? Pressed;

    /// <summary>Whether the last press is ignored, as it only repeats a click.</summary>
    public bool IsPressIgnored { get; private set; }

    /// <summary>Reports what the pointer did; it takes effect with the next frame.</summary>
    public void Send(PointerInput input)
    {
        lock (_inputs)
            _inputs.Enqueue(input);
    }

    /// <summary>Keeps the press that is under way from becoming a click.</summary>
    public void CancelClick()
    {
        if (_pressedObject == null)
            return;
        Call<IPressHandler>(_pressedObject, CreateEvent(), static (h, e) => h.OnReleased(e));
        _pressedObject = null;
    }

    /// <summary>
    /// Debounce: ignores the second half of a double click, if one is under way. Call it when something else comes to lie
    /// where the first half was, or when a second click would take back the first, as nobody can have meant that.
    /// </summary>
    public void IgnoreRepeats() => (_maxIgnoredPause, _ignoredUntil) = (RepeatTime, _clickTime + RepeatTime);

    /// <summary>
    /// Ignores a series of quick clicks in one place for a second, if one is under way. Call it when something has opened or
    /// gone, and no other click can be meant before the player has looked.
    /// </summary>
    /// <param name="includesSlowClicks">Whether people clicked on and on without looking, as through a chest: then slow clicks are ignored, too.</param>
    public void IgnoreSeries(bool includesSlowClicks = false) =>
        (_maxIgnoredPause, _ignoredUntil) = (includesSlowClicks ? SeriesTime : RepeatTime, _root.Host.RealTime + SeriesTime);

    internal void Update()
    {
        // Nobody sees what a click has opened while a long frame lasts.
        var delay = Math.Max(0, _root.Host.RealFrameTime - LongFrame);
        (_clickTime, _pressTime, _ignoredUntil) = (_clickTime + delay, _pressTime + delay, _ignoredUntil + delay);
        var changed = false;
        while (!changed && TryDequeue(out var input))
        {
            var movement = input.Position - Position;
            Position = input.Position;
            switch (input.Action)
            {
                case PointerAction.Press when !Held:
                    changed = Held = true;
                    Press();
                    break;
                case PointerAction.Release when Held:
                    changed = true;
                    Held = false;
                    Move(movement);
                    Release();
                    break;
                case PointerAction.Scroll:
                    Call<IScrollHandler>(Find<IScrollHandler>(_root.HitTest(Position)), CreateEvent() with { Scroll = input.Scroll }, static (h, e) => h.OnScrolled(e));
                    break;
                default:
                    Move(movement);
                    break;
            }
        }
    }

    private bool TryDequeue(out PointerInput input)
    {
        lock (_inputs)
            return _inputs.TryDequeue(out input);
    }

    private void Press()
    {
        IsPressIgnored = IsRepeat();
        (_pressPosition, _pressTime) = (Position, _root.Host.RealTime);
        _target = _root.HitTest(Position);
        _isDragging = false;
        _draggedObject = Find<IDragHandler>(_target);
        _pressedObject = Find<IPressHandler, IClickHandler>(_target);
        if (!CanvasGroup.AllowsInput(_target?.Object))
            (_draggedObject, _pressedObject) = (null, null);
        if (IsPressIgnored)
            _pressedObject = null;
        else
        {
            if (Find<ITextInputTarget>(_target) == null)
                _root.SetFocus(null);
            _root.Host.Raise(Pressed, _target, this);
        }
        Call<IDragHandler>(_draggedObject, CreateEvent(), static (h, e) => h.OnDragPrepared(e));
        Call<IPressHandler>(_pressedObject, CreateEvent(), static (h, e) => h.OnPressed(e));
    }

    private bool IsRepeat()
    {
        // Whoever has done something else after a click means the next one.
        if (_root.Host.RealTime > _ignoredUntil || !(IsQuickRepeatOf(_pressPosition, _pressTime, _maxIgnoredPause) || IsQuickRepeatOf(_clickPosition, _clickTime, _maxIgnoredPause)))
            _maxIgnoredPause = 0;
        return _maxIgnoredPause > 0;
    }

    private bool IsQuickRepeatOf(Vector2 position, double time, double pause) =>
        _root.Host.RealTime < time + pause && Vector2.Distance(Position, position) < RepeatDistance * _root.Host.Display.Scale;

    private void Move(Vector2 movement)
    {
        if (!_isDragging)
        {
            if (!_draggedObject.Exists() || Vector2.Distance(Position, _pressPosition) < DragDistance * _root.Host.Display.Scale)
                return;
            _isDragging = true;
            // Who drags a list does not mean the button that the finger happened to land on.
            if (_pressedObject != _draggedObject)
                CancelClick();
            Call<IDragHandler>(_draggedObject, CreateEvent(movement), static (h, e) => h.OnDragStarted(e));
        }
        if (_draggedObject.Exists())
            Call<IDragHandler>(_draggedObject, CreateEvent(movement), static (h, e) => h.OnDragged(e));
    }

    private void Release()
    {
        var under = _root.HitTest(Position);
        if (_isDragging)
        {
            Call<IDropHandler>(Find<IDropHandler>(under), CreateEvent(), static (h, e) => h.OnDropped(e));
            Call<IDragHandler>(_draggedObject, CreateEvent(), static (h, e) => h.OnDragEnded(e));
        }
        else if (_pressedObject != null && Find<IPressHandler, IClickHandler>(under) == _pressedObject && CanvasGroup.AllowsInput(_pressedObject))
        {
            (_clickPosition, _clickTime) = (Position, _root.Host.RealTime);
            IsClicking = true;
            Call<IClickHandler>(_pressedObject, CreateEvent(), static (h, e) => h.OnClicked(e));
            IsClicking = false;
        }
        CancelClick();
        (_target, _draggedObject, _isDragging) = (null, null, false);
    }

    private PointerEvent CreateEvent(Vector2 movement = default) => new(Position, movement, _target, _isDragging ? _draggedObject : null);

    private void Call<T>(SceneObject? target, PointerEvent pointerEvent, Action<T, PointerEvent> call) where T : class
    {
        if (!target.Exists())
            return;
        var components = target.Components;
        for (var i = 0; i < components.Count; i++)
        {
            if (components[i] is not T handler || !components[i].Running)
                continue;
            try
            {
                call(handler, pointerEvent);
            }
            catch (Exception error)
            {
                _root.Host.Report(error, components[i]);
            }
        }
    }

    private static SceneObject? Find<T>(Graphic? hit) => Find<T, T>(hit);

    /// <summary>The object that was hit or the nearest above it that has a running component of either kind.</summary>
    private static SceneObject? Find<T, TOther>(Graphic? hit)
    {
        for (var current = hit?.Object; current != null; current = current.Parent)
        {
            var components = current.Components;
            for (var i = 0; i < components.Count; i++)
            {
                if (components[i] is T or TOther && components[i].Running)
                    return current;
            }
        }
        return null;
    }
}
