using Engine.Content;
using Engine.Interface;
using Taloran.Shared.Game.Util;

namespace Taloran.Client.Game.Input;

/// <summary>Shows the path of an order as a chain of arrows.</summary>
public sealed class PathFeedback : Element
{
    private const int ArrowPoolSize = 10;

    private readonly List<PathFeedbackArrow> _arrowPool = new(ArrowPoolSize);

    [Authored]
    private Template _arrowTemplate = null!;

    public enum FeedbackStatus
    {
        Valid,
        Invalid,
        Confirm,
    }

    /// <summary>Draws an arrow from each waypoint to the next.</summary>
    public void Connect(FeedbackStatus status, IReadOnlyList<Waypoint> waypoints)
    {
        for (var i = 0; i < waypoints.Count - 1; i++)
            GetArrow(i).Connect(status, waypoints[i], waypoints[i + 1]);
        for (var i = Math.Max(waypoints.Count - 1, 0); i < _arrowPool.Count; i++)
        {
            _arrowPool[i].Clear();
            _arrowPool[i].Hide();
        }
    }

    /// <summary>Hides all arrows with an animation.</summary>
    /// <param name="status">Selects the animation: the arrows shrink, and also fade unless the order is confirmed.</param>
    /// <param name="continuation">Called once for each arrow, after its animation.</param>
    public void Dismiss(FeedbackStatus status, Action? continuation = null)
    {
        foreach (var arrow in _arrowPool)
            arrow.Dismiss(status, continuation);
    }

    public void Hide() => Connect(FeedbackStatus.Valid, []);

    /// <summary>Stops all animations and clears the waypoints, but does not hide the arrows.</summary>
    public void Clear()
    {
        foreach (var arrow in _arrowPool)
        {
            arrow.Clear();
            arrow.Kill();
        }
    }

    protected override void OnCreated()
    {
        for (var i = 0; i < ArrowPoolSize; i++)
            GetArrow(i).Hide();
    }

    private PathFeedbackArrow GetArrow(int index)
    {
        if (index == _arrowPool.Count)
            _arrowPool.Add(Host.Instantiate(_arrowTemplate, parent: Object).Get<PathFeedbackArrow>()!);
        return _arrowPool[index];
    }
}
