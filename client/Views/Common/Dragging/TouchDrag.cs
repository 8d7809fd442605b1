using System.Numerics;
using Engine.Interface;
using Engine.Scenes;

namespace Taloran.Client.Views.Common;

/// <summary>Reports drags and taps outside the user interface.</summary>
public sealed class TouchDrag : Component
{
    private const float TapTime = 0.2f;
    private const string InterfaceLayer = "UI";
    private const string OpenTag = "DontIgnoreDrag";

    private readonly List<Graphic> _hits = [];
    private Finger? _finger;

    /// <summary>The length of <see cref="InputDelta"/> for a movement of one inch.</summary>
    public float DragFactor { get; set; } = 0.4f;

    /// <summary>Areas where no drag can start.</summary>
    public Rectangle[] IgnoreRects { get; set; } = [];

    /// <summary>How far the pointer can move during a tap, in pixels.</summary>
    public float TapTolerance { get; set; } = 0.1f;

    public bool IsDragging => _finger != null;

    /// <summary>The movement since the last frame.</summary>
    public Vector2 InputDelta => _finger?.InputDelta ?? default;

    public event Action<Vector2>? TapHappened;

    protected override void OnFrame()
    {
        var pointer = Host.Interface.Pointer;
        if (!pointer.Held)
            Release();
        else if (_finger is { } finger)
        {
            finger.InputDelta = (pointer.Position - finger.LastPosition) * DragFactor / Host.Display.DotsPerInch;
            finger.LastPosition = pointer.Position;
        }
        else if (!UIClick(pointer.Position, checkTag: true) && !Array.Exists(IgnoreRects, area => area.Object.Active && area.Contains(pointer.Position)))
            _finger = new Finger(pointer.Position, Host.Time);
    }

    private void Release()
    {
        if (_finger is not { } finger)
            return;
        _finger = null;
        if (Vector2.Distance(finger.LastPosition, finger.StartPosition) < TapTolerance
            && Host.Time - finger.StartTime < TapTime
            && !UIClick(finger.LastPosition, checkTag: false))
            TapHappened?.Invoke(finger.LastPosition);
    }

    /// <summary>Whether a position is on the interface.</summary>
    /// <param name="checkTag">Whether to ignore elements that let drags through.</param>
    private bool UIClick(Vector2 position, bool checkTag)
    {
        Host.Interface.HitTest(position, _hits);
        return _hits.Exists(hit => hit.Object.Layer == InterfaceLayer && !(checkTag && hit.Object.Tag == OpenTag));
    }

    private sealed class Finger(Vector2 position, double time)
    {
        public Vector2 StartPosition { get; } = position;

        public double StartTime { get; } = time;

        public Vector2 LastPosition { get; set; } = position;

        public Vector2 InputDelta { get; set; }
    }
}
