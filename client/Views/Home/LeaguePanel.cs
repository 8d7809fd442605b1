/*
 * Shows the arrows its caller selects and shakes at intervals to attract attention. OnEnabled
 * starts the shaking, first after 3 seconds and then every 4.2, until KillAnimation ends it.
 */
using System.Collections;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tweens;

namespace Taloran.Client.Views.Home;

/// <summary>Shows whether the player has moved up or down in the league and shakes until the player clicks it.</summary>
public sealed class LeaguePanel : Element
{
    private const float PauseBetweenShakes = 3;
    private const float ShakeTime = 1.2f;
    private const float ShakeDegrees = 15;

    [Authored]
    private SceneObject _arrowUp = null!;

    [Authored]
    private SceneObject _arrowDown = null!;

    /// <summary>
    /// Never reset, so enabling the panel again does not restart the shaking.
    /// </summary>
    private bool _seen;

    public void SetupArrows(bool showUp, bool showDown) => (_arrowUp.ActiveSelf, _arrowDown.ActiveSelf) = (showUp, showDown);

    /// <summary>Stops the shaking.</summary>
    public void KillAnimation()
    {
        _seen = true;
        Host.Tweens.Stop(Object);
        // A shake stopped halfway would leave the panel tilted.
        Object.LocalRotation = System.Numerics.Quaternion.Identity;
    }

    protected override void OnEnabled() => StartRoutine(Shake());

    private IEnumerator Shake()
    {
        while (!_seen)
        {
            yield return PauseBetweenShakes;
            // The click may have come during the pause, and one more shake would follow.
            if (_seen)
                break;
            Object.ShakeRotation(ShakeDegrees, ShakeTime);
            yield return ShakeTime;
        }
    }
}
