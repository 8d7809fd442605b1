using System.Numerics;
using Engine;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tweens;
using Taloran.Client.App;
using Taloran.Client.Game.Animators;
using Taloran.Client.Game.Input;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Core;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Views.Gameplay;

/// <summary>All that lies over the battlefield: money and troops, the clock, both players, buttons, messages.</summary>
public sealed partial class GameplayView : View
{
    private const float HighlightTime = 0.5f;
    private const float IntroductionTime = 1;
    private const float UnitsHeight = 95.5f;

    [Authored]
    private InputController _controller = null!;

    [Authored]
    private CanvasGroup _hud = null!;

    [Authored]
    private SceneObject _time = null!;

    [Authored]
    private Text _timer = null!;

    [Authored]
    private SceneObject _gold = null!;

    [Authored]
    private Text _goldCounter = null!;

    [Authored]
    private Image _goldGlow = null!;

    [Authored]
    private Image _goldErrorHighlight = null!;

    [Authored]
    private Image _goldFill = null!;

    [Authored]
    private SceneObject _unit = null!;

    /// <summary>What stands on the troops in wide windows.</summary>
    [Authored]
    private Wide[] _aboveUnits = [];

    [Authored]
    private Text _unitCounter = null!;

    [Authored]
    private Text _unitLimit = null!;

    [Authored]
    private Image _unitCounterHighlight = null!;

    [Authored]
    private PlayerView _homeView = null!;

    [Authored]
    private PlayerView _visitorView = null!;

    [Authored]
    private IntroductionView _introduction = null!;

    [Authored]
    private SceneObject _giveUp = null!;

    [Authored]
    private CanvasGroup _loading = null!;

    [Authored]
    private SceneObject _connection = null!;

    [Authored]
    private SceneObject _connectionWarning = null!;

    [Authored]
    private Image _connectionStatus = null!;

    [Authored]
    private FeedbackMessageView _messageView = null!;

    [Authored]
    private CountdownView _countdownView = null!;

    [Authored]
    private IngameMessageBalloon _homeMessage = null!;

    [Authored]
    private IngameMessageBalloon _visitorMessage = null!;

    [Authored]
    private CanvasGroup _command = null!;

    [Authored]
    private SceneObject _rallyPoint = null!;

    /// <summary>On what the buttons for rallies and messages lie in wide windows.</summary>
    [Authored]
    private SceneObject _ordersShelf = null!;

    [Authored]
    private SceneObject _rallyPointOn = null!;

    [Authored]
    private SceneObject _rallyPointOff = null!;

    [Authored]
    private CanvasGroup _messagesPanel = null!;

    [Authored]
    private Button _messagesPanelButton = null!;

    [Authored]
    private SceneObject _debug = null!;

    [Authored]
    private Text _simulationVersion = null!;

    [Authored(Optional = true)]
    private Color _poorConnectionColor = new(1, 0, 0);

    [Authored(Optional = true)]
    private Color _midConnectionColor = new(1, 0.92156863f, 0.015686275f);

    [Authored(Optional = true)]
    private Color _goodConnectionColor = new(0, 0.5f, 0);

    [Authored(Optional = true)]
    private Color _perfectConnectionColor = new(0, 1, 0);

    private int _lastGoldValue = -1;
    private int _lastTime = -1;

    /// <summary>Raised when the player may begin.</summary>
    public event Action? OnIntroductionFinished;

    public event Action? PressedGiveUp;

    public IInputController Controller => _controller;

    /// <summary>Where a tutorial lays what it points with.</summary>
    [Authored]
    public Rectangle TipsArea { get; private set; } = null!;

    public bool Connectivity
    {
        set => _connection.ActiveSelf = value;
    }

    /// <summary>Whether the player leads the battle: neither the field nor the buttons react before and after.</summary>
    public bool InputEnabled
    {
        set
        {
            (_controller.Object.ActiveSelf, _hud.Interactable) = (value, value);
            if (!value)
                _messagesPanel.Object.ActiveSelf = false;
        }
    }

    public bool RallyActive
    {
        set => (_rallyPointOn.ActiveSelf, _rallyPointOff.ActiveSelf) = (value, !value);
    }

    public bool RallyVisible
    {
        set
        {
            _rallyPoint.ActiveSelf = value;
            ShowOrdersShelf();
        }
    }

    public bool GiveUpEnabled
    {
        set => _giveUp.ActiveSelf = value;
    }

    public bool GoldVisible
    {
        set => _gold.ActiveSelf = value;
    }

    /// <summary>How near the next income is, from 0 to 1.</summary>
    public float GoldProgress
    {
        set => _goldFill.FillAmount = value;
    }

    public int Gold
    {
        set
        {
            if (value == _lastGoldValue)
                return;
            var grows = value > _lastGoldValue;
            _lastGoldValue = value;
            _goldCounter.ShowNumber(value);
            var counter = _goldCounter.Object;
            Host.Tweens.Sequence()
                .Append(counter.TweenScale(new Vector3(grows ? 1.1f : 0.9f), 0.2f).With(grows ? Ease.BounceIn : Ease.BounceOut))
                .Append(counter.TweenScale(Vector3.One, 0.3f).With(grows ? Ease.BounceOut : Ease.BounceIn));
        }
    }

    public bool UnitsVisible
    {
        set
        {
            if (value == _unit.ActiveSelf)
                return;
            _unit.ActiveSelf = value;
            foreach (var part in _aboveUnits)
                part.Raise(value ? UnitsHeight : -UnitsHeight);
        }
    }

    public int Units
    {
        set => _unitCounter.ShowNumber(value);
    }

    /// <summary>How many troops the player may have.</summary>
    public int UnitLimit
    {
        set => _unitLimit.Content = $"/{value}";
    }

    public bool HomeVisible
    {
        set => _homeView.Object.ActiveSelf = value;
    }

    public bool VisitorVisible
    {
        set => _visitorView.Object.ActiveSelf = value;
    }

    public Profile HomeProfile
    {
        set => _homeView.Profile = _introduction.HomeProfile = value;
    }

    public Profile VisitorProfile
    {
        set => _visitorView.Profile = _introduction.VisitorProfile = value;
    }

    /// <summary>Whether that is shown which only helps those who work on the game.</summary>
    public bool DebugVisible
    {
        set => _debug.ActiveSelf = value;
    }

    public string SimulationVersion
    {
        set => _simulationVersion.Content = value;
    }

    public bool TimeVisible
    {
        set => _time.ActiveSelf = value;
    }

    /// <summary>The seconds that are left.</summary>
    public int Time
    {
        set
        {
            if (value == _lastTime)
                return;
            _lastTime = value;
            _timer.Content = TimeUtils.FormatShortTime(TimeSpan.FromSeconds(value));
        }
    }

    /// <summary>The milliseconds that a message takes, or null without a connection.</summary>
    public int? Ping
    {
        set
        {
            _connectionStatus.Object.ActiveSelf = value != null;
            _connectionStatus.Color = value switch
            {
                >= 401 => _poorConnectionColor,
                >= 201 => _midConnectionColor,
                >= 11 => _goodConnectionColor,
                _ => _perfectConnectionColor,
            };
        }
    }

    public bool MessagesPanelButtonVisible
    {
        set
        {
            _messagesPanelButton.Object.ActiveSelf = value;
            ShowOrdersShelf();
        }
    }

    public void OnGiveUpClick() => PressedGiveUp?.Invoke();

    /// <summary>Fades in the bar with the player's means and orders.</summary>
    public void ShowCommand(Action? callback = null)
    {
        _command.Object.ActiveSelf = true;
        _command.TweenAlpha(1, 1).Then(() => callback?.Invoke());
    }

    /// <summary>Fades in the display. With a few big words the players are presented too, and the battle begins when these are gone.</summary>
    public void ShowIntroduction(string? message)
    {
        _hud.TweenAlpha(1, 1);
        if (message == null)
        {
            FinishIntroduction();
            return;
        }
        _introduction.Show();
        _countdownView.Show(message, IntroductionTime, 0.5f);
        // Other words may take the place of these; the battle begins all the same.
        var wait = Host.Tweens.Sequence(this).Wait(IntroductionTime).Call(FinishIntroduction);
        _introduction.TapAction += () =>
        {
            wait.Stop();
            _introduction.Hide();
            FinishIntroduction();
        };
    }

    public void FinishIntroduction()
    {
        _introduction.ReadyToSkip = false;
        OnIntroductionFinished?.Invoke();
    }

    public void ShowMessage(string message, float time, Action? endCallback = null) => _messageView.ShowMessage(message, time, endCallback);

    public void ShowErrorMessage(string message, float time, Action? endCallback = null) => _messageView.ShowErrorMessage(message, time, endCallback);

    public void ShowCustomMessage(FeedbackMessageView.Message message) => _messageView.ShowMessage(message);

    public void ShowCountdownMessage(string message, float time, float scaleTime, Action? callback = null) =>
        _countdownView.Show(message, time, scaleTime, callback);

    public void ShowCountdown(int countdown, Action? callback = null) => _countdownView.Show(countdown, callback);

    public void ShowConnectivityWarning() => _connectionWarning.ActiveSelf = true;

    public void DismissConnectivityWarning() => _connectionWarning.ActiveSelf = false;

    public void ShowLoading()
    {
        _loading.Object.ActiveSelf = true;
        _loading.TweenAlpha(1, 0.5f);
    }

    public void DismissLoading() => _loading.TweenAlpha(0, 0.5f).Then(() => _loading.Object.ActiveSelf = false);

    public void HidePlayers() => HomeVisible = VisitorVisible = false;

    public void HighlightGold() => _goldGlow.Object.TweenScale(new Vector3(5.5f), 0.35f).With(Ease.SineOut).RepeatForever(backAndForth: true);

    public void RemoveGoldHighlight()
    {
        _goldGlow.Object.LocalScale = Vector3.One;
        Host.Tweens.Stop(_goldGlow.Object);
    }

    public void HighlightGoldError() => _goldErrorHighlight.FadeHighlight(HighlightTime, HighlightTime);

    public void HighlightUnitCounter() => _unitCounterHighlight.FadeHighlight(HighlightTime, HighlightTime);

    public void ToggleMessagesPanel()
    {
        var panel = _messagesPanel.Object;
        Host.Tweens.Stop(panel);
        panel.ActiveSelf = !panel.ActiveSelf;
        if (!panel.ActiveSelf)
        {
            SceneAudio.Instance.PlayClosePopup();
            return;
        }
        panel.LocalScale = Vector3.Zero;
        panel.TweenScale(new Vector3(0.9f), 0.4f).With(Ease.BackOutBy(1.2f));
        SceneAudio.Instance.PlayShowPopup();
    }

    /// <param name="position">The pixel to which the balloon points.</param>
    public void ShowHomeIngameMessage(IngameMessage message, Vector2 position) => ShowIngameMessage(_homeMessage, message, position);

    /// <param name="position">The pixel to which the balloon points.</param>
    public void ShowVisitorIngameMessage(IngameMessage message, Vector2 position) => ShowIngameMessage(_visitorMessage, message, position);

    protected override void OnCreated()
    {
        DebugVisible = _command.Object.ActiveSelf = false;
        (_hud.Alpha, _command.Alpha) = (0, 0);
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        OnIntroductionFinished = null;
    }

    private void ShowOrdersShelf() => _ordersShelf.ActiveSelf = _rallyPoint.ActiveSelf || _messagesPanelButton.Object.ActiveSelf;

    private static void ShowIngameMessage(IngameMessageBalloon balloon, IngameMessage message, Vector2 position)
    {
        balloon.Show(message, position);
        SceneAudio.Instance.PlaySticker();
    }
}
