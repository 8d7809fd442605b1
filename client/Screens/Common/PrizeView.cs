using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Common;

/// <summary>Shows something that was won, until the player taps on it.</summary>
public abstract class PrizeView : AnimatedView
{
    public event Action? CloseAction;

    /// <summary>Whether there is nothing more to come.</summary>
    protected virtual bool CanClose => true;

    public void OnClose()
    {
        if (CanClose)
            CloseAction?.Invoke();
    }
}
