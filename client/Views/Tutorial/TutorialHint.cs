using System.Collections;
using System.Numerics;
using Engine.Interface;
using Engine.Loop;
using Engine.Scenes;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Tutorial;

/// <summary>Shows a new player the only element that they can tap now.</summary>
/// <param name="owner">The view that shows the hint. If it closes during the delay, the hint does not appear.</param>
public sealed class TutorialHint(ViewFactory viewFactory, Element owner)
{
    private const float HandDelay = 2;

    private RelayOverlayPanel? _overlay;
    private TutorialHand? _hand;
    private Routine? _routine;

    /// <summary>Dims everything except the target and later shows a hand that taps on the target.</summary>
    /// <param name="area">The parent for the hint.</param>
    /// <param name="tapped">Called when the player taps on the target.</param>
    /// <param name="delay">Seconds until the hint appears.</param>
    /// <param name="size">The size of the area that is not dimmed, or null for the size of the target.</param>
    public void Show(SceneObject area, Rectangle target, Action tapped, float delay = 0, Vector2? size = null)
    {
        DestroyOverlay();
        var holeSize = size ?? target.Bounds.Size / area.Scale.Y;
        _overlay = viewFactory.CreateRelayOverlay(area, () => target.Bounds.Centre, holeSize, tapped, RelayOverlayPanel.Shape.Rectangle);
        _hand = viewFactory.CreateTutorialHand(_overlay.HoleObject);
        _overlay.Object.ActiveSelf = _hand.Object.ActiveSelf = false;
        _routine = owner.StartRoutine(ShowInSteps(delay));
    }

    public void Hide()
    {
        _routine?.Stop();
        if (_overlay?.Object.ActiveSelf != true)
            return;
        _overlay.Hide();
        _hand!.Hide();
    }

    private void DestroyOverlay()
    {
        _routine?.Stop();
        _overlay?.Object.Destroy();
        _overlay = null;
    }

    private IEnumerator ShowInSteps(float delay)
    {
        if (delay > 0)
            yield return delay;
        _overlay!.Show();
        yield return HandDelay;
        _hand!.Show();
    }
}
