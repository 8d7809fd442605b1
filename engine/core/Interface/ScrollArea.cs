using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>
/// Kinetic scrolling: shows a part of something larger that follows the finger, runs on when it is let go and springs back
/// at its ends. The content's own offset says how far it is scrolled; whoever wants another place sets that.
/// </summary>
public sealed class ScrollArea : Graphic, IDragHandler, IScrollHandler
{
    // The share of the speed that is left after a second.
    private const float RunOut = 0.1f;
    private const float MinSpeed = 8;
    private const float Stopping = 100;
    private const float Spring = 14;
    private const float NotchSpeed = 420;

    private Vector2 _speed;
    private Vector2 _dragged;
    private bool _dragging;

    /// <summary>What is scrolled: a child of this object.</summary>
    public Rectangle? Content { get; set; }

    public bool Horizontal { get; set; }

    public bool Vertical { get; set; } = true;

    /// <summary>A mark that shows in its parent's area which part is seen, or null.</summary>
    public Rectangle? Thumb { get; set; }

    public void OnDragPrepared(PointerEvent press)
    {
        // Who stops a running list does not mean the cell that happens to be there.
        if (_speed.Length() > Stopping)
            Host.Interface.Pointer.CancelClick();
        _speed = Vector2.Zero;
    }

    public void OnDragStarted(PointerEvent drag) => _dragging = true;

    public void OnDragged(PointerEvent drag)
    {
        var movement = drag.Movement / Object.Scale.X * Directions;
        _dragged += movement;
        if (Content is not { } content)
            return;
        // Beyond its ends the content follows ever more heavily.
        var beyond = Vector2.Abs(Beyond(content));
        content.Offset += movement / (Vector2.One + beyond / 60);
    }

    public void OnDragEnded(PointerEvent drag) => _dragging = false;

    public void OnScrolled(PointerEvent scroll) => _speed -= (Vertical ? Vector2.UnitY : -Vector2.UnitX) * scroll.Scroll * NotchSpeed;

    /// <summary>Brings a place of the content into the middle, as far as its ends allow.</summary>
    /// <param name="share">Where it lies, from 0 at the top to 1 at the bottom.</param>
    internal void ShowAt(float share)
    {
        if (Content is not { } content)
            return;
        var (view, area) = (Rectangle.Area.Size.Y, content.Area.Size.Y);
        _speed = Vector2.Zero;
        content.Offset += new Vector2(0, Math.Clamp(area * share - view / 2, 0, Math.Max(area - view, 0)) - HiddenAbove(content));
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

    protected internal override void OnDisabled() => (_dragging, _speed, _dragged) = (false, Vector2.Zero, Vector2.Zero);

    protected internal override void OnFrame()
    {
        if (Content is not { } content || Host.FrameTime <= 0)
            return;
        if (_dragging)
        {
            _speed = Vector2.Lerp(_speed, _dragged / Host.FrameTime, Math.Min(Host.FrameTime * 20, 1));
            _dragged = Vector2.Zero;
        }
        else
            RunOn(content, Host.FrameTime);
        ShowThumb(content);
    }

    internal override void Draw(in Pen pen)
    {
    }

    private Vector2 Directions => new(Horizontal ? 1 : 0, Vertical ? 1 : 0);

    private void RunOn(Rectangle content, float time)
    {
        var back = Beyond(content) * Directions;
        if (back != Vector2.Zero)
        {
            _speed *= MathF.Exp(-Spring * time);
            content.Offset += Vector2.Abs(back).X + Vector2.Abs(back).Y < 0.5f ? back : back * (1 - MathF.Exp(-Spring * time));
        }
        if (_speed == Vector2.Zero)
            return;
        content.Offset += _speed * time;
        _speed *= MathF.Pow(RunOut, time);
        if (_speed.Length() < MinSpeed)
            _speed = Vector2.Zero;
    }

    /// <summary>The way back for content that left the area's edge; what is smaller than the area lies at its top left.</summary>
    private Vector2 Beyond(Rectangle content)
    {
        var (view, area) = (Rectangle.Area, content.Area);
        var place = new Vector2(content.Object.LocalPosition.X, content.Object.LocalPosition.Y);
        var (low, high) = (area.Min + place, area.Max + place);
        var x = low.X > view.Min.X || area.Size.X <= view.Size.X ? view.Min.X - low.X : Math.Max(view.Max.X - high.X, 0);
        var y = high.Y < view.Max.Y || area.Size.Y <= view.Size.Y ? view.Max.Y - high.Y : Math.Min(view.Min.Y - low.Y, 0);
        return new Vector2(x, y);
    }

    private float HiddenAbove(Rectangle content) => content.Object.LocalPosition.Y + content.Area.Max.Y - Rectangle.Area.Max.Y;

    private void ShowThumb(Rectangle content)
    {
        if (Thumb == null)
            return;
        var (view, area) = (Rectangle.Area, content.Area);
        var top = HiddenAbove(content) / Math.Max(area.Size.Y, 1);
        var share = Math.Min(view.Size.Y / Math.Max(area.Size.Y, 1), 1);
        Thumb.AnchorMax = new Vector2(Thumb.AnchorMax.X, Math.Clamp(1 - top, 0, 1));
        Thumb.AnchorMin = new Vector2(Thumb.AnchorMin.X, Math.Clamp(1 - top - share, 0, 1));
        Thumb.Object.ActiveSelf = share < 1;
    }
}
