using System.Collections;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tweens;
using Taloran.Client.Data;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Views.Gameplay;

/// <summary>Shows the outcome of a battle and, below it, the rewards.</summary>
public sealed class ResultsView : AnimatedView
{
    private const float FadeDelay = 0.25f;

    // How long the popup ignores taps after it has appeared, in seconds. They were probably meant for the battle.
    private const float TapDelay = 1;

    // The width of the coin reward when the daily limit is reached. The text then fits on two lines.
    private const float SoftLimitWidth = 260;

    [Authored]
    private CanvasGroup _canvas = null!;

    [Authored]
    private SceneObject _rays = null!;

    [Authored]
    private SceneObject _rewards = null!;

    [Authored]
    private SceneObject _prizes = null!;

    [Authored]
    private SceneObject _victory = null!;

    [Authored]
    private SceneObject _defeat = null!;

    [Authored]
    private SceneObject _draw = null!;

    [Authored]
    private SceneObject _waitingResults = null!;

    [Authored]
    private SceneObject _softPanel = null!;

    [Authored]
    private SceneObject _hardPanel = null!;

    [Authored]
    private SceneObject _trophiesPanel = null!;

    [Authored]
    private SceneObject _chestPanel = null!;

    [Authored]
    private SceneObject _cardPanel = null!;

    [Authored]
    private Text _softText = null!;

    [Authored]
    private Text _hardText = null!;

    [Authored]
    private Text _trophiesDelta = null!;

    [Authored]
    private Text _chestName = null!;

    [Authored]
    private Text _cardName = null!;

    [Authored]
    private Text _cardDescription = null!;

    [Authored]
    private ChestSkeletonView _chestView = null!;

    [Authored]
    private Image _chestFull = null!;

    [Authored]
    private Image _cardImage = null!;

    /// <summary>Advice for the next battle, shown after a defeat.</summary>
    [Authored]
    private SceneObject _advice = null!;

    /// <summary>Raised when the player taps the button below the rewards. Further taps are ignored.</summary>
    public event Action? OnMenuAction;

    /// <summary>The number of trophies won, or lost if negative.</summary>
    public int Score
    {
        set
        {
            _trophiesPanel.ActiveSelf = value != 0;
            _trophiesDelta.Content = value >= 1 ? $"+{value}" : $"{value}";
        }
    }

    public int? Soft
    {
        set => ShowAmount(_softPanel, _softText, value);
    }

    public int? Hard
    {
        set => ShowAmount(_hardPanel, _hardText, value);
    }

    public CardData Card
    {
        set
        {
            _cardPanel.ActiveSelf = true;
            _cardImage.Sprite = value.Frame;
            (_cardName.Content, _cardDescription.Content) = (value.CardName, value.CardDescription);
        }
    }

    public void SetupSoftLimit()
    {
        _rewards.ActiveSelf = _softPanel.ActiveSelf = true;
        _softText.Content = "daily limit reached";
        // If no gems are shown, this longer text also uses their space.
        if (!_hardPanel.ActiveSelf && _softPanel.Rectangle is { } field)
            field.Size = field.Size with { X = SoftLimitWidth };
    }

    public void SetupChest(ChestData chest)
    {
        ShowChest(chest.ChestName, full: false);
        _chestView.SetupChest(chest);
        _chestView.SetupInitialAnimation(chest.IdleAnimation, true);
    }

    public void SetupFullSlots() => ShowChest("Chest slots full", full: true);

    /// <summary>Fades in the outcome and plays its sound.</summary>
    public void SetResult(GameplayResult result)
    {
        _victory.ActiveSelf = _rays.ActiveSelf = result == GameplayResult.Victory;
        _defeat.ActiveSelf = _advice.ActiveSelf = result == GameplayResult.Defeat;
        _draw.ActiveSelf = result == GameplayResult.Draw;
        if (result == GameplayResult.Victory)
            SceneAudio.Instance.PlayVictory();
        else
            SceneAudio.Instance.PlayDefeat();
        _canvas.TweenAlpha(1, 1).After(FadeDelay);
        _canvas.Interactable = false;
        StartRoutine(EnableTaps());
    }

    public void ShowWaitingRewards() => _waitingResults.ActiveSelf = true;

    public void HideWaitingRewards()
    {
        _waitingResults.ActiveSelf = false;
        // Hides empty rows, which would leave a gap.
        _rewards.ActiveSelf = _trophiesPanel.ActiveSelf || _softPanel.ActiveSelf || _hardPanel.ActiveSelf;
        _prizes.ActiveSelf = _chestPanel.ActiveSelf || _cardPanel.ActiveSelf;
    }

    public void OnMenuButton()
    {
        _canvas.Interactable = false;
        OnMenuAction?.Invoke();
    }

    protected override void OnCreated()
    {
        base.OnCreated();
        _canvas.Alpha = 0;
        foreach (var panel in new[] { _chestPanel, _trophiesPanel, _softPanel, _hardPanel, _cardPanel, _rewards, _prizes, _waitingResults })
            panel.ActiveSelf = false;
    }

    private IEnumerator EnableTaps()
    {
        yield return TapDelay;
        _canvas.Interactable = true;
    }

    private void ShowChest(string name, bool full)
    {
        _chestPanel.ActiveSelf = true;
        (_chestFull.Object.ActiveSelf, _chestView.Object.ActiveSelf) = (full, !full);
        _chestName.Content = name;
    }

    private static void ShowAmount(SceneObject panel, Text text, int? amount)
    {
        panel.ActiveSelf = amount >= 1;
        text.Content = $"+{amount}";
    }
}
