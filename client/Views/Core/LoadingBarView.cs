using Engine.Content;
using Engine.Interface;
using Engine.Scenes;

namespace Taloran.Client.Views.Core;

/// <summary>A progress bar with the percentage on it.</summary>
public sealed class LoadingBarView : Component
{
    [Authored]
    private Image _progress = null!;

    private Text _label = null!;
    private int _shown = -1;

    /// <param name="percentage">From 0 to 100.</param>
    public void SetPercentage(float percentage)
    {
        _progress.FillAmount = percentage / 100;
        if ((int)percentage == _shown)
            return;
        _shown = (int)percentage;
        _label.Content = $"{_shown}%";
    }

    protected override void OnCreated()
    {
        _label = Object.GetBelow<Text>(includeInactive: true)!;
        SetPercentage(0);
    }
}
