using System.Numerics;
using Engine.Animation;
using Engine.Content;
using Engine.Interface;
using Engine.Tweens;

namespace Taloran.Client.Views.Core;

/// <summary>The view of a popup. Plays an animation when it is first shown, and another one in <see cref="Exit"/>.</summary>
public abstract class AnimatedView : View
{
    private const float FadeDuration = 0.2f;
    private const float GrowDuration = 0.25f;
    private const float ExitDelay = 0.1f;
    private const string OpenParameter = "Open";
    private const string ClosingState = "Close";

    [Authored(Optional = true)]
    private CanvasGroup? _mainUi;

    [Authored(Optional = true)]
    private Image? _backgroundUi;

    [Authored(Optional = true)]
    private Animator? _animator;

    /// <summary>
    /// How long the popup still blocks taps after it has faded, in seconds. Players who tap rapidly to get through it would
    /// otherwise hit the screen below.
    /// </summary>
    [Authored(Optional = true)]
    private float _lingering;

    private CanvasGroup _lock = null!;
    private Action? _exitCallback;

    /// <summary>Raised when the player wants to close the popup, usually with the close button or a tap outside the panel.</summary>
    public event Action? CloseClicked;

    /// <summary>The button on the background image, or null if there is none.</summary>
    public Button? BackgroundButton => field ??= _backgroundUi?.Get<Button>();

    /// <summary>Whether the player can use the popup's buttons and fields.</summary>
    public bool Interactable
    {
        set => _lock.Interactable = value;
    }

    public virtual void OnCloseClick() => CloseClicked?.Invoke();

    /// <summary>Plays the opening animation.</summary>
    public void Enter()
    {
        if (_animator != null)
            _animator.Set(OpenParameter, true);
        else
            FadeIn(0);
    }

    /// <summary>Plays the closing animation and then calls back.</summary>
    public void Exit(Action? callback)
    {
        if (_animator == null)
        {
            FadeOut(callback, 0);
            return;
        }
        _exitCallback = callback;
        _animator.Set(OpenParameter, false);
    }

    public void FadeIn(float delay)
    {
        if (_backgroundUi != null)
        {
            _backgroundUi.Color = _backgroundUi.Color.WithAlpha(0.25f);
            _backgroundUi.TweenAlpha(0.75f, FadeDuration).After(delay).With(Ease.CubicOut);
        }
        if (_mainUi != null)
        {
            _mainUi.Alpha = 0;
            _mainUi.TweenAlpha(1, FadeDuration).After(delay).With(Ease.CubicIn);
            _mainUi.Object.LocalScale = new Vector3(0.85f);
            _mainUi.Object.TweenScale(Vector3.One, GrowDuration).After(delay).With(Ease.BackOut);
        }
    }

    public void FadeOut(Action? callback, float delay)
    {
        Tween? last = null;
        if (_backgroundUi != null)
            last = _backgroundUi.TweenAlpha(0, FadeDuration).After(delay).With(Ease.SineIn);
        if (_mainUi != null)
        {
            _mainUi.Object.TweenScale(new Vector3(0.92f), FadeDuration).After(delay).With(Ease.SineIn);
            last = _mainUi.TweenAlpha(0, FadeDuration).After(delay).With(Ease.SineIn);
        }
        if (callback == null)
            return;
        if (last != null)
            last.Then(_lingering == 0 ? callback : () => Host.Tweens.Sequence(this).Wait(_lingering).Call(callback));
        else
            callback();
    }

    protected override void OnCreated()
    {
        _lock = Get<CanvasGroup>() ?? Object.Add<CanvasGroup>();
        // The content is invisible at first because the opening animation fades it in.
        if (_animator == null && _mainUi != null)
            _mainUi.Alpha = 0;
    }

    protected override void OnStarted()
    {
        if (_animator != null)
            _animator.Entered += OnStateEnter;
        Enter();
    }

    protected override void OnDisabled()
    {
        // The animator stops when the object becomes inactive. If the popup is closing, continues without the animator.
        OnStateEnter(ClosingState);
    }

    private void OnStateEnter(string state)
    {
        if (state != ClosingState || _exitCallback == null)
            return;
        var callback = _exitCallback;
        _exitCallback = null;
        FadeOut(callback, ExitDelay);
    }
}
