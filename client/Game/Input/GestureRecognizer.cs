using System.Numerics;
using Engine.Interface;
using Engine.Scenes;

namespace Taloran.Client.Game.Input;

/// <summary>
/// Distinguishes taps from swipes on the battlefield. A touch becomes a swipe once it has lasted for a moment and moved far
/// enough. Every other touch is a tap, however long it lasts. Positions are in pixels from the bottom left.
/// </summary>
public sealed class GestureRecognizer : Component
{
    private const string InterfaceLayer = "UI";
    private const string RelayLayer = "RelayOverlay";

    private readonly List<Graphic> _hits = [];
    private ProcessingState _processingState = ProcessingState.Idle;
    private Vector2 _startPosition;
    private Vector2 _previousPosition;
    private double _gestureStartTime;
    private double _lastMouseTime;
    private bool _pressed;
    private float _swipeMovementThreshold;

    private enum ProcessingState
    {
        Idle,
        Unknown,
        Swipe,
    }

    /// <param name="deltaTime">Seconds since the previous frame of the touch.</param>
    public delegate void SwipeHandler(Vector2 startPosition, Vector2 position, float deltaTime);

    /// <summary>The distance that a touch must exceed to become a swipe, in pixels on a screen as high as <see cref="Display.DesignSize"/>.</summary>
    public float SwipeFactor { get; set; } = 40;

    /// <summary>How long a touch must last before it can become a swipe, in seconds.</summary>
    public float TapDurationThreshold { get; set; } = 0.1f;

    /// <summary>Raised when a swipe starts, with the position where the finger touched down.</summary>
    public event Action<Vector2>? InputBegan;

    public event SwipeHandler? InputMoved;

    /// <summary>Raised while the finger rests during a swipe.</summary>
    public event SwipeHandler? InputHold;

    public event SwipeHandler? InputEnded;

    /// <summary>Raised with the position where the finger was lifted.</summary>
    public event Action<Vector2>? Tapped;

    protected override void OnCreated() => _swipeMovementThreshold = SwipeFactor * Host.Display.Size.Y / Display.DesignSize.Y;

    protected override void OnFrame()
    {
        var pointer = Host.Interface.Pointer;
        var position = pointer.Position;
        var deltaTime = (float)(Host.Time - _lastMouseTime);
        if (!pointer.Held && !_pressed)
            return;
        if (!pointer.Held)
            ProcessTouchEnded(position, deltaTime);
        else if (!_pressed)
            ProcessTouchBegan(position);
        else if (position == _previousPosition)
            ProcessTouchStationary(position, deltaTime);
        else
            ProcessTouchMoved(position, deltaTime);
        _pressed = pointer.Held;
        _previousPosition = position;
        _lastMouseTime = Host.Time;
    }

    private void ProcessTouchBegan(Vector2 position)
    {
        if (UIClick(position))
            return;
        _gestureStartTime = Host.Time;
        _startPosition = position;
        _processingState = ProcessingState.Unknown;
    }

    private void ProcessTouchMoved(Vector2 position, float deltaTime)
    {
        TryStartSwipe(position);
        if (_processingState == ProcessingState.Swipe)
            InputMoved?.Invoke(_startPosition, position, deltaTime);
    }

    private void ProcessTouchStationary(Vector2 position, float deltaTime)
    {
        if (!TryStartSwipe(position) && _processingState == ProcessingState.Swipe)
            InputHold?.Invoke(_startPosition, position, deltaTime);
    }

    private void ProcessTouchEnded(Vector2 position, float deltaTime)
    {
        TryStartSwipe(position);
        var state = _processingState;
        _processingState = ProcessingState.Idle;
        if (state == ProcessingState.Swipe)
            InputEnded?.Invoke(_startPosition, position, deltaTime);
        else if (state == ProcessingState.Unknown && !Host.Interface.Pointer.IsPressIgnored)
            Tapped?.Invoke(position);
    }

    private bool TryStartSwipe(Vector2 position)
    {
        if (_processingState != ProcessingState.Unknown
            || Host.Time < _gestureStartTime + TapDurationThreshold
            || Vector2.Distance(_startPosition, position) <= _swipeMovementThreshold)
            return false;
        _processingState = ProcessingState.Swipe;
        InputBegan?.Invoke(_startPosition);
        return true;
    }

    /// <summary>Returns whether a touch is on the user interface. Holes in the tutorial's overlay let touches through to the battle.</summary>
    private bool UIClick(Vector2 position)
    {
        Host.Interface.HitTest(position, _hits);
        var onInterface = false;
        foreach (var hit in _hits)
        {
            if (hit.Object.Layer == RelayLayer)
                return false;
            onInterface |= hit.Object.Layer == InterfaceLayer;
        }
        return onInterface;
    }
}
