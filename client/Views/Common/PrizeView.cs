using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Common;

/// <summary>Shows something that was won, until the player taps anywhere.</summary>
public abstract class PrizeView : AnimatedView
{
    private double _shownAt = double.MaxValue;

    /// <summary>Seconds before a tap counts, against accidental taps.</summary>
    protected virtual float MinTime => 2;

    /// <summary>Whether there is nothing more to come.</summary>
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
