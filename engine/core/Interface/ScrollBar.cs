namespace Engine.Interface;

/// <summary>The track of a scroll area's thumb: who presses or drags on it leads to that part of the content.</summary>
public sealed class ScrollBar : Element, IPressHandler, IDragHandler, IScrollHandler
{
    private float _gripOffset;

    public ScrollArea? Area { get; set; }

    public void OnPressed(PointerEvent press)
    {
        // The thumb stays under the pointer where it was taken, and comes to one beside it.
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
