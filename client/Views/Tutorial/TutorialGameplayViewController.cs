using System.Numerics;
using Engine.Content;
using Taloran.Client.App;
using Taloran.Client.Data;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Core;
using Taloran.Client.Views.Gameplay;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Views.Tutorial;

/// <summary>Controls the screen of a tutorial battle and shows the hints of its story.</summary>
public sealed class TutorialGameplayViewController : BaseGameplayViewController
{
    private const float LeaveTime = 0.5f;

    private readonly TutorialCache _tutorialCache;
    private readonly ViewFactory _viewFactory;
    private readonly Action<string> _restart;
    private readonly TutorialStep _step;
    private readonly ITutorialStory _story;
    private TutorialTip? _tip;
    private TutorialHand? _hand;
    private RelayOverlayPanel? _overlay;

    /// <param name="restart">Restarts the game. The argument is the reason.</param>
    /// <param name="step">The tutorial step that this battle belongs to.</param>
    public TutorialGameplayViewController(
        Template viewTemplate,
        SceneWireframe wireframe,
        LocalGameplay gameplay,
        TutorialCache tutorialCache,
        Func<ResultsViewController> resultsViewConstructor,
        Func<GenericPopupViewController> popupViewConstructor,
        ViewFactory viewFactory,
        Action<string> restart,
        TutorialStep step)
        : base(viewTemplate, wireframe, gameplay, resultsViewConstructor, popupViewConstructor)
    {
        (_tutorialCache, _viewFactory, _restart, _step) = (tutorialCache, viewFactory, restart, step);
        _story = step switch
        {
            TutorialStep.FirstMatch => new TutorialFirstMatchStory($"{step}", gameplay, this),
            TutorialStep.SecondMatch => new TutorialSecondMatchStory($"{step}", gameplay, this),
            TutorialStep.ThirdMatch => new TutorialThirdMatchStory($"{step}", gameplay, this),
            _ => throw new ArgumentException($"{step}", nameof(step)),
        };
        _story.OnStartStep += name => Analytics.StartTutorialStoryStep($"{step}", name);
    }

    /// <summary>Whether a hand or an overlay is still visible.</summary>
    public bool ShowingHand => _hand is { Object.ActiveSelf: true } || _overlay is { Object.ActiveSelf: true };

    public bool ShowingTip => _tip is { Object.ActiveSelf: true };

    public override void OnFocusChanged(bool focus)
    {
        if (focus)
            Analytics.ResumedTutorialStoryStep($"{_step}", _story.CurrentStep);
    }

    public override void OnPauseChanged(bool pause)
    {
        base.OnPauseChanged(pause);
        if (pause)
            Analytics.PausedTutorialStoryStep($"{_step}", _story.CurrentStep);
    }

    /// <summary>Shows a message together with the marshal.</summary>
    /// <param name="timeToContinue">Seconds until the button to continue appears.</param>
    public void ShowCharacter(string text, float timeToContinue, Action onContinue) => ShowTip("TutorialCharacter", null, text, timeToContinue, onContinue);

    /// <summary>Shows an explanation that the player confirms.</summary>
    /// <param name="height">The position on the screen, from 0 at the bottom to 1.</param>
    public void ShowAction(float height, string text, float timeToContinue, Action onContinue) =>
        ShowTip("TutorialTip", height, text, timeToContinue, onContinue);

    /// <summary>Shows an instruction until it is hidden or replaced.</summary>
    /// <param name="card">The card that the text is about, or null.</param>
    public void ShowGuideline(float height, string text, BuildingCardData? card = null)
    {
        ShowTip(card == null ? "TutorialTip" : "TutorialCardTip", height, text, null, null);
        if (card != null)
            _tip!.ShowCard(card);
    }

    public bool IsShowingTip(string text) => ShowingTip && _tip!.Text == text;

    public void HideTip() => _tip?.Hide();

    /// <summary>Shows a hand that repeatedly drags from one position to another.</summary>
    public void ShowHand(Func<Vector2> from, Func<Vector2> to, float time)
    {
        _hand?.Object.Destroy();
        _hand = _viewFactory.CreateTutorialHand(View.TipsArea.Object);
        _hand.Drag(from, to, time);
    }

    /// <summary>Dims everything except one area of the screen and points at that area with a hand.</summary>
    public void ShowHandWithOverlay(Func<Vector2> position, Vector2 size, RelayOverlayPanel.Shape shape, Action clicked)
    {
        _overlay?.Object.Destroy();
        _overlay = _viewFactory.CreateRelayOverlay(View.TipsArea.Object, position, size, clicked, shape);
        _overlay.Show();
        _viewFactory.CreateTutorialHand(_overlay.HoleObject).Show();
    }

    public void HideHand()
    {
        _overlay?.Hide();
        _hand?.Hide();
    }

    protected override void OnPresent()
    {
        base.OnPresent();
        _story.Begin();
    }

    protected override void SetupView()
    {
        base.SetupView();
        View.GiveUpEnabled = View.UnitsVisible = View.TimeVisible = View.RallyVisible = View.MessagesPanelButtonVisible = false;
        View.HidePlayers();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (Gameplay.Status == GameplayStatus.Running)
            _story.Continue();
    }

    protected override void OnResult(GameplayResult result)
    {
        base.OnResult(result);
        if (result == GameplayResult.Victory)
            _tutorialCache.CompleteStep(_step);
    }

    protected override void OnRewardReceived(Reward? reward)
    {
        if (reward == null)
            return;
        var chest = reward.ChestType is { } type ? ClientDatasets.Instance.Chests.Find(type) : null;
        ResultsViewController!.SetupReward(reward.Score, reward.SoftCurrency, reward.HardCurrency, slotsFull: false, chest, reward.Card);
    }

    protected override void Leave() => _story.Finish(() =>
    {
        if (_tutorialCache.TutorialOfflineDone)
            _restart("TutorialDone");
        else
            base.Leave();
    });

    /// <summary>Returns to the screen with the button for the next battle.</summary>
    protected override void LeaveWithMessage(string? message) =>
        Wireframe.PresentLoadProgress(new FakeLoadProgress(LeaveTime), () => Wireframe.PresentTutorialMainMenu());

    private void ShowTip(string template, float? height, string text, float? timeToContinue, Action? onContinue)
    {
        _tip?.Object.Destroy();
        _tip = _viewFactory.CreateTutorialTip(template, View.TipsArea.Object, height);
        _tip.Text = text;
        _tip.Continue += onContinue;
        if (timeToContinue is { } seconds)
            _tip.Show(seconds);
        else
            _tip.Show();
    }
}
