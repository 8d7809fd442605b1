using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Taloran.Client.App;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Tutorial;

/// <summary>Shows how many battles of the tutorial the player has won, and a button for the next battle.</summary>
public sealed class TutorialMainMenuView : View
{
    [Authored]
    private SceneObject[] _stepMarkers = [];

    [Authored]
    private Text _battlesRemaining = null!;

    public event Action? BattleButtonAction;

    public void OnBattleButton() => BattleButtonAction?.Invoke();

    /// <param name="step">The number of battles that the player has won.</param>
    public void SetupStep(int step)
    {
        for (var i = 0; i < _stepMarkers.Length; i++)
            _stepMarkers[i].ActiveSelf = step > i;
        var remaining = Math.Clamp(_stepMarkers.Length - step, 1, _stepMarkers.Length);
        _battlesRemaining.Content = $"({StringUtils.FormatCount(remaining, "battle", "battles")} remaining)";
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        BattleButtonAction = null;
    }
}
