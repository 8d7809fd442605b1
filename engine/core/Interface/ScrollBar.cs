namespace Engine.Interface;

/// <summary>The track of a scroll area's thumb: who presses or drags on it leads to that part of the content.</summary>
public sealed class ScrollBar : Element, IPressHandler, IDragHandler, IScrollHandler
{
    private float _grip;

    public ScrollArea? Area { get; set; }

    public void OnPressed(PointerEvent press)
    {
        // The thumb stays under the pointer where it was taken, and comes to one beside it.
        _grip = Area?.Thumb is { } thumb && thumb.Bounds.Contains(press.Position) ? thumb.Bounds.Centre.Y - press.Position.Y : 0;
        Follow(press);
    }

    public void OnReleased(PointerEvent press)
    {
    }

    public void OnDragStarted(PointerEvent drag) => Follow(drag);

    public void OnDragged(PointerEvent drag) => Follow(drag);

    public void OnDragEnded(PointerEvent drag)
    {
    }

    public void OnScrolled(PointerEvent scroll) => Area?.OnScrolled(scroll);

    private void Follow(PointerEvent pointer)
    {
        var track = Rectangle.Bounds;
        Area?.ShowAt((track.Max.Y - pointer.Position.Y - _grip) / Math.Max(track.Size.Y, 1));
    }
}
