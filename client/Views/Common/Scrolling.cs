using System.Numerics;
using Engine.Interface;
using Engine.Tweens;

namespace Taloran.Client.Views.Common;

public static class Scrolling
{
    private const float Duration = 1 / 3f;

    /// <summary>Scrolls a list to one of its elements, or as close as possible.</summary>
    /// <param name="centred">Whether to show the element in the centre of the area instead of at the top.</param>
    /// <param name="margin">The distance to leave above the element.</param>
    public static void ScrollTo(this ScrollArea area, Rectangle target, bool centred = false, float margin = 0)
    {
        var host = area.Host;
        host.Interface.Arrange();
        var (content, view) = (area.Content!, area.Rectangle);
        var scale = view.Object.Scale.Y;
        var distance = (centred ? view.Bounds.Centre.Y - target.Bounds.Centre.Y : view.Bounds.Max.Y - target.Bounds.Max.Y) / scale - margin;
        var maxOffset = Math.Max(content.Size.Y - view.Size.Y, 0);
        var start = content.Offset.Y;
        var end = Math.Clamp(start + distance, 0, maxOffset);
        host.Tweens.Stop(content);
        host.Tweens.Change(
            content, static c => c.Offset, static (c, offset) => c.Offset = offset,
            (from, fraction) => new Vector2(from.X, float.Lerp(start, end, fraction)), Duration)
            .With(Ease.CubicOut);
    }
}
