using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>
/// Shows a part of larger content, with kinetic scrolling: the content follows the finger, keeps moving after the release and
/// springs back at its ends. Set the offset of the content to scroll to another position.
/// </summary>
public sealed class ScrollArea : Graphic, IDragHandler, IScrollHandler
{
    // The fraction of the speed that is left after a second.
    private const float SpeedKeptPerSecond = 0.1f;
    private const float MinSpeed = 8;
    private const float MinStoppedSpeed = 100;
    private const float SpringRate = 14;
    private const float NotchSpeed = 420;

    private Vector2 _speed;
    private Vector2 _dragMovement;
    private bool _isDragging;

    /// <summary>The content to scroll, which is a child of this object.</summary>
    public Rectangle? Content { get; set; }

    public bool Horizontal { get; set; }

    public bool Vertical { get; set; } = true;

    /// <summary>
    /// The thumb of the scroll bar, or null. Its position and height in its parent show which part of the content is visible.
    /// </summary>
    public Rectangle? Thumb { get; set; }

    public void OnDragPrepared(PointerEvent press)
    {
        // Stopping a moving list is not a click on the cell that happens to be under the finger.
        if (_speed.Length() > MinStoppedSpeed)
            Host.Interface.Pointer.CancelClick();
        _speed = Vector2.Zero;
    }

    public void OnDragStarted(PointerEvent drag) => _isDragging = true;

    public void OnDragged(PointerEvent drag)
    {
        var movement = drag.Movement / Object.Scale.X * Directions;
        _dragMovement += movement;
        if (Content is not { } content)
            return;
        // The further the content is pulled beyond its ends, the less it follows the pointer.
        var overscroll = Vector2.Abs(GetOverscrollCorrection(content));
        content.Offset += movement / (Vector2.One + overscroll / 60);
    }

    public void OnDragEnded(PointerEvent drag) => _isDragging = false;

    public void OnScrolled(PointerEvent scroll) => _speed -= (Vertical ? Vector2.UnitY : -Vector2.UnitX) * scroll.Scroll * NotchSpeed;

    /// <summary>Scrolls a position of the content to the middle of the area, or as close to it as the ends of the content allow.</summary>
    /// <param name="fraction">The position, from 0 at the top to 1 at the bottom.</param>
    internal void ScrollTo(float fraction)
    {
        if (Content is not { } content)
            return;
        var (view, area) = (Rectangle.Area.Size.Y, content.Area.Size.Y);
        _speed = Vector2.Zero;
        content.Offset += new Vector2(0, Math.Clamp(area * fraction - view / 2, 0, Math.Max(area - view, 0)) - GetHiddenHeightAbove(content));
    }

    internal override void Attach(SceneObject owner)
    {
        base.Attach(owner);
        Rectangle.Clips = true;
    }

    internal override void Detach()
    {
        base.Detach();
        Rectangle.Clips = false;
    }

    protected internal override void OnDisabled() => (_isDragging, _speed, _dragMovement) = (false, Vector2.Zero, Vector2.Zero);

    protected internal override void OnFrame()
    {
        if (Content is not { } content || Host.FrameTime <= 0)
            return;
        if (_isDragging)
        {
            _speed = Vector2.Lerp(_speed, _dragMovement / Host.FrameTime, Math.Min(Host.FrameTime * 20, 1));
            _dragMovement = Vector2.Zero;
        }
        else
            ContinueScrolling(content, Host.FrameTime);
        UpdateThumb(content);
    }

    internal override void Draw(in Pen pen)
    {
    }

    private Vector2 Directions => new(Horizontal ? 1 : 0, Vertical ? 1 : 0);

    private void ContinueScrolling(Rectangle content, float time)
    {
        var correction = GetOverscrollCorrection(content) * Directions;
        if (correction != Vector2.Zero)
        {
            _speed *= MathF.Exp(-SpringRate * time);
            content.Offset += Vector2.Abs(correction).X + Vector2.Abs(correction).Y < 0.5f ? correction : correction * (1 - MathF.Exp(-SpringRate * time));
        }
        if (_speed == Vector2.Zero)
            return;
        content.Offset += _speed * time;
        _speed *= MathF.Pow(SpeedKeptPerSecond, time);
        if (_speed.Length() < MinSpeed)
            _speed = Vector2.Zero;
    }

    /// <summary>
    /// Returns the movement that would bring the content back if it was scrolled beyond its ends, or 0. Content that is smaller than
    /// the area belongs at the top left.
    /// </summary>
    private Vector2 GetOverscrollCorrection(Rectangle content)
    {
        var (view, area) = (Rectangle.Area, content.Area);
        var position = new Vector2(content.Object.LocalPosition.X, content.Object.LocalPosition.Y);
        var (low, high) = (area.Min + position, area.Max + position);
        var x = low.X > view.Min.X || area.Size.X <= view.Size.X ? view.Min.X - low.X : Math.Max(view.Max.X - high.X, 0);
        var y = high.Y < view.Max.Y || area.Size.Y <= view.Size.Y ? view.Max.Y - high.Y : Math.Min(view.Min.Y - low.Y, 0);
        return new Vector2(x, y);
    }

    private float GetHiddenHeightAbove(Rectangle content) => content.Object.LocalPosition.Y + content.Area.Max.Y - Rectangle.Area.Max.Y;

    private void UpdateThumb(Rectangle content)
    {
        if (Thumb == null)
            return;
        var (view, area) = (Rectangle.Area, content.Area);
        var top = GetHiddenHeightAbove(content) / Math.Max(area.Size.Y, 1);
        var fraction = Math.Min(view.Size.Y / Math.Max(area.Size.Y, 1), 1);
        Thumb.AnchorMax = new Vector2(Thumb.AnchorMax.X, Math.Clamp(1 - top, 0, 1));
        Thumb.AnchorMin = new Vector2(Thumb.AnchorMin.X, Math.Clamp(1 - top - fraction, 0, 1));
        Thumb.Object.ActiveSelf = fraction < 1;
    }
}
