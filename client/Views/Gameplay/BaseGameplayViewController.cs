using System.Numerics;
using Engine.Content;
using Qel.Modules;
using Taloran.Client.App;
using Taloran.Client.Game.Controllers;
using Taloran.Client.Game.Input;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Core;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Views.Gameplay;

/// <summary>Controls the screen of a battle, from its start until the player leaves.</summary>
/// <param name="resultsViewConstructor">Creates the popup with the result.</param>
/// <param name="popupViewConstructor">Creates popups for questions and messages.</param>
public abstract partial class BaseGameplayViewController(
    Template viewTemplate,
    SceneWireframe? wireframe,
    IGameplay gameplay,
    Func<ResultsViewController> resultsViewConstructor,
    Func<GenericPopupViewController> popupViewConstructor) : RootViewController<GameplayView>(viewTemplate, wireframe)
{
    private const float RuleTime = 2;

    // Where speech balloons point, relative to the castle. The enemy's balloon is lower because the HUD covers the top of the enemy's
    // castle.
    private static readonly Vector3 HomeBalloonOffset = new(0.85f, 1.7f, 0);
    private static readonly Vector3 VisitorBalloonOffset = new(-1.7f, -0.25f, 0);

    private GenericPopupViewController? _popup;
    private PerformanceMonitor? _performance;
    private int _lastRemainingTime;

    protected IGameplay Gameplay => gameplay;

    private bool Running => gameplay.Status == GameplayStatus.Running;

    public override void OnPauseChanged(bool pause)
    {
        if (pause)
            gameplay.Pause();
        else
            gameplay.Resume();
    }

    protected override void OnPresent()
    {
        Debug.Gameplay = gameplay;
        SetupView();
        View.OnIntroductionFinished += OnIntroductionFinished;
        View.OnUpdate += OnFrame;
        gameplay.OnStart += OnStarted;
        gameplay.OnFinished += OnFinished;
        gameplay.OnReward += OnReward;
        gameplay.OnFailedToStart += OnFailedToStart;
        gameplay.OnDisconnected += OnDisconnected;
        gameplay.OnError += OnError;
        gameplay.OnConnectivityWarning += View.ShowConnectivityWarning;
        gameplay.OnConnectivityRecover += View.DismissConnectivityWarning;
        // The window may have been minimised while the battle was loading.
        if (View.Host.Application.IsPaused)
            OnPauseChanged(true);
        gameplay.Start();
    }

    protected override void OnDismiss()
    {
        View.OnIntroductionFinished -= OnIntroductionFinished;
        View.OnUpdate -= OnFrame;
        gameplay.OnStart -= OnStarted;
        gameplay.OnFinished -= OnFinished;
        gameplay.OnReward -= OnReward;
        gameplay.OnFailedToStart -= OnFailedToStart;
        gameplay.OnDisconnected -= OnDisconnected;
        gameplay.OnError -= OnError;
        gameplay.OnConnectivityWarning -= View.ShowConnectivityWarning;
        gameplay.OnConnectivityRecover -= View.DismissConnectivityWarning;
        _performance?.Finish(interrupted: true);
        gameplay.Stop();
        gameplay.Unload();
    }

    /// <summary>Connects the player's input and the buttons to the battle.</summary>
    protected virtual void SetupView()
    {
        View.InputEnabled = false;
        View.Controller.Bind(Team.Home, gameplay);
        SubscribeToErrors(View.Controller);
        View.Controller.OnTierUpgradeRequested += () => View.ShowMessage($"Upgrading to Tier {(int)gameplay.HomePlayer!.NextTier()}...", NoticeTime);
        View.Controller.OnRallyToggle += OnRallyToggle;
        View.Controller.OnMessagesMenuToggle += View.ToggleMessagesPanel;
        View.PressedGiveUp += GiveUp;
    }

    protected virtual void OnFrame()
    {
        if (Running)
            UpdateView();
    }

    protected virtual void OnStarted()
    {
        View.HomeProfile = gameplay.Match.GetPlayer(Team.Home).Profile;
        View.VisitorProfile = gameplay.Match.GetPlayer(Team.Visitor).Profile;
        View.SimulationVersion = gameplay.SimulationVersion;
        View.UnitLimit = gameplay.Match.Rules.SpawnCap;
        View.TimeVisible = gameplay.Match.Rules.Timeout;
        UpdateView();
        SubscribeToPlayer(gameplay.HomePlayer!, gameplay.HomeCastle!, "Tier upgrade complete", View.ShowHomeIngameMessage);
        SubscribeToPlayer(gameplay.VisitorPlayer!, gameplay.VisitorCastle!, "Enemy upgraded tier", View.ShowVisitorIngameMessage);
        if (gameplay.HomeGoldGenerator is { } generator)
            generator.OnCollect.Action += _ => gameplay.HomeCastle!.GetComponent<CastleController>()?.RunCollectionAnimation();
        _performance = View.Object.Add<PerformanceMonitor>();
        _performance.Start("Battle");
    }

    /// <summary>Called whenever the number of remaining seconds changes.</summary>
    protected virtual void OnRemainingTimeChanged(int time)
    {
        if (!gameplay.Match.Rules.Timeout)
            return;
        switch (time)
        {
            case 60:
                View.ShowCountdownMessage("1 MINUTE LEFT!", 2, 0.5f);
                View.ShowMessage("When time is up, more land wins.", RuleTime);
                break;
            case 12:
                View.ShowCountdownMessage("WAR ENDS IN...", 1, 0.5f);
                break;
            case >= 1 and <= 10:
                View.ShowCountdown(time);
                break;
            case 0:
                View.ShowCountdownMessage("TIME OUT", 1, 0.5f);
                break;
        }
    }

    protected virtual void OnFailedToStart() => LeaveWithMessage("Failed to connect to opponent.");

    protected virtual void OnDisconnected() => ShowDisconnected();

    /// <summary>Called when the player confirms that they want to give up.</summary>
    protected virtual void OnGaveUp()
    {
    }

    protected virtual void Leave()
    {
        View.InputEnabled = false;
        LeaveWithMessage(null);
    }

    /// <param name="message">A message for the player on the next screen, or null.</param>
    protected abstract void LeaveWithMessage(string? message);

    private void OnRallyToggle(bool active)
    {
        View.RallyActive = active;
        if (active)
            View.ShowMessage("Drag a path for your new troops.", RuleTime);
    }

    private void OnIntroductionFinished() => View.InputEnabled = Running;

    private void UpdateView()
    {
        var player = gameplay.HomePlayer!;
        var remaining = gameplay.Referee!.RemainingTime;
        View.Gold = player.Gold;
        View.GoldProgress = gameplay.HomeGoldGenerator?.CollectionRatio() ?? 0;
        View.Units = gameplay.State.CountUnits(Team.Home);
        View.Time = remaining;
        View.Tier = player.Tier;
        View.TierUpgradeActive = !player.MaxedTier();
        View.LastTier = player.MaxedTier() ? player.Tier : default;
        if (!player.MaxedTier())
        {
            View.TierUpgradeEnabled = gameplay.Validator.ValidateTierUpgrade(Team.Home, default);
            View.TierUpgradeInProgress = player.UpgradingTier();
            View.TierUpgradeProgress = player.TierUpgradeRatio();
            View.TierUpgradeCost = player.TierUpgradeCost.Amount;
        }
        if (remaining == _lastRemainingTime)
            return;
        _lastRemainingTime = remaining;
        OnRemainingTimeChanged(remaining);
    }

    /// <summary>Shows a player's messages and completed tier upgrades.</summary>
    private void SubscribeToPlayer(PlayerEntity player, CastleEntity castle, string upgraded, Action<IngameMessage, Vector2> showMessage)
    {
        player.OnTierUpgrade.Action += () => WhileRunning(() => View.ShowCustomMessage(new FeedbackMessageView.Message(
            FeedbackMessageView.Type.Common,
            upgraded,
            1.5f,
            ShowCallback: () => castle.GetComponent<CastleController>()?.RunTierUpgradeAnimation(player.Tier))));
        player.OnSendMessage.Action += message => WhileRunning(() =>
        {
            var balloonOffset = castle.Team == Team.Home ? HomeBalloonOffset : VisitorBalloonOffset;
            showMessage(message, MainCamera.Find().ToScreen(castle.Position + balloonOffset));
        });

        // After a battle has been decided, events still arrive for a moment. Their messages would cover the result.
        void WhileRunning(Action action)
        {
            if (Running)
                action();
        }
    }

    private void GiveUp()
    {
        var popup = CreatePopup("Give Up", "Are you sure you want to surrender?");
        popup.SetupTwoButtons("No", () => popup.Close(), "Yes", () =>
        {
            popup.Close(View.Controller.RequestGiveUp);
            OnGaveUp();
        });
        popup.SetupCloseable();
        popup.PresentOver(this);
    }

    private void OnError() => ShowDisconnected();

    private void ShowDisconnected()
    {
        var popup = CreatePopup("Connection Error", "You have been disconnected from server.");
        popup.SetupSingleButton("Ok", Leave);
        popup.PresentOver(this);
    }

    /// <summary>Creates a popup that closes when the battle ends, or when this method creates another popup.</summary>
    private GenericPopupViewController CreatePopup(string title, string message)
    {
        ClosePopup();
        _popup = popupViewConstructor();
        _popup.Setup(title, message);
        return _popup;
    }

    /// <summary>
    /// Closes the last popup before something else is shown above it. If the popup closed later, everything above it would close as
    /// well.
    /// </summary>
    private void ClosePopup()
    {
        if (_popup?.ParentViewController != null)
            _popup.CloseImmediate(destroy: true);
    }
}
