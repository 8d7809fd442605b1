namespace Engine.Interface;

/// <summary>The track for the thumb of a scroll area. Pressing or dragging on it scrolls to that part of the content.</summary>
public sealed class ScrollBar : Element, IPressHandler, IDragHandler, IScrollHandler
{
    private float _gripOffset;

    public ScrollArea? Area { get; set; }

    public void OnPressed(PointerEvent press)
    {
        // If the player grabs the thumb, it stays in the same position under the pointer. Otherwise its centre moves to the pointer.
        _gripOffset = Area?.Thumb is { } thumb && thumb.Bounds.Contains(press.Position) ? thumb.Bounds.Centre.Y - press.Position.Y : 0;
        ScrollToPointer(press);
    }

    public void OnReleased(PointerEvent press)
    {
    }

    public void OnDragStarted(PointerEvent drag) => ScrollToPointer(drag);

    public void OnDragged(PointerEvent drag) => ScrollToPointer(drag);

    public void OnDragEnded(PointerEvent drag)
    {
    }

    public void OnScrolled(PointerEvent scroll) => Area?.OnScrolled(scroll);

    private void ScrollToPointer(PointerEvent pointer)
    {
        var track = Rectangle.Bounds;
        Area?.ScrollTo((track.Max.Y - pointer.Position.Y - _gripOffset) / Math.Max(track.Size.Y, 1));
    }
}
