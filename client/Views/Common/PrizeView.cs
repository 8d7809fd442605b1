using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Common;

/// <summary>Shows a prize until the player taps anywhere.</summary>
public abstract class PrizeView : AnimatedView
{
    private double _shownAt = double.MaxValue;

    /// <summary>How long taps are ignored, in seconds. This prevents players from closing the view by accident.</summary>
    protected virtual float MinTime => 2;

    /// <summary>Whether the player has seen everything.</summary>
    protected virtual bool CanClose => true;

    public override void OnCloseClick()
    {
        if (CanClose && Host.Time >= _shownAt + MinTime)
            base.OnCloseClick();
    }

    protected override void OnStarted()
    {
        base.OnStarted();
        _shownAt = Host.Time;
    }
}
