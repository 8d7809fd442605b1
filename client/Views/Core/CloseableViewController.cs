using Engine.Content;
using Engine.Interface;
using Engine.Tweens;
using Logging;

namespace Taloran.Client.Views.Core;

/// <summary>Drives a popup: it is shown over whatever is on top and closes itself.</summary>
public abstract class CloseableViewController<T>(Template template) : ViewController<T>(template) where T : AnimatedView
{
    private const string LogTag = "CloseableViewController";

    // Nobody reads faster.
    private const float InputDelay = 0.5f;

    private bool _closing;
    private ViewController? _presentedWhenClosing;
    private int? _minOrder;

    /// <summary>Raised when the popup closes, while it is still shown.</summary>
    public event Action? CloseCallback;

    /// <summary>Raised when the popup is gone: go on to another screen here.</summary>
    public event Action? AfterCloseCallback;

    /// <summary>Whether a phone's back key may close the popup.</summary>
    public bool CloseOnBackPress { get; set; }

    /// <summary>Shows the popup on top of all that a controller presents.</summary>
    public void PresentOver(ViewController vc)
    {
        var top = vc.TopMostViewController;
        if (top == this)
        {
            Logger.LogError(LogTag, "Can't present itself.");
            return;
        }
        SceneAudio.Instance.PlayShowPopup();
        CloseCallback -= PlayCloseSound;
        CloseCallback += PlayCloseSound;
        View.CloseClicked -= OnCloseClick;
        View.CloseClicked += OnCloseClick;
        top.PresentViewController(this);
        Reopen();
        // What comes by itself, such as an answer of the servers, comes under a tap that was meant for something else.
        if (!View.Host.Interface.Pointer.IsClicking)
            DelayInput();
        if (ViewObject?.GetBelow<Canvas>() is not { } canvas)
            return;
        _minOrder ??= canvas.Order;
        canvas.Order = Math.Max(_minOrder.Value, (top.ViewObject?.GetBelow<Canvas>()?.Order ?? 0) + 2);
    }

    /// <summary>Closes with the popup's animation.</summary>
    /// <param name="callback">Called at the end of the animation, before the popup is dismissed.</param>
    public void Close(Action? callback = null) => CloseAnimated(destroy: true, callback);

    /// <summary>Closes to make room for what comes next, which comes only once however often this is called.</summary>
    public void CloseFor(Action next)
    {
        if (_closing)
            return;
        AfterCloseCallback += next;
        Close();
    }

    /// <summary>Closes at once.</summary>
    /// <param name="destroy">Whether the popup will not be shown again.</param>
    public void CloseImmediate(bool destroy)
    {
        CloseCallback?.Invoke();
        // What came up while this one faded has nothing to do with it, and stays.
        var closesAbove = !_closing || PresentedViewController == _presentedWhenClosing;
        if (closesAbove)
            (PresentedViewController as CloseableViewController<T>)?.Close();
        if (ParentViewController is { } parent)
        {
            parent.OnReturnToTop();
            parent.DismissViewController(this, destroyAbove: destroy && closesAbove);
        }
        else
            Logger.LogWarn(LogTag, "Won't close view controller.");
        if (destroy)
            DestroyView();
        AfterCloseCallback?.Invoke();
    }

    public void CloseAnimated(bool destroy, Action? callback)
    {
        // Ignores taps while the popup fades: a second one is the same decision.
        if (_closing || ViewDestroyed)
            return;
        (_closing, _presentedWhenClosing) = (true, PresentedViewController);
        View.Interactable = false;
        View.Exit(() =>
        {
            callback?.Invoke();
            CloseImmediate(destroy);
        });
    }

    protected override void OnPresenterDestroyed()
    {
        // A popup that is closing already ends its animation and raises its events.
        if (!_closing)
            base.OnPresenterDestroyed();
    }

    private void DelayInput()
    {
        View.Interactable = false;
        View.Host.Tweens.Sequence(View).Wait(InputDelay).Call(() => View.Interactable = !_closing);
    }

    private void OnCloseClick() => Close();

    private void Reopen()
    {
        if (!_closing)
            return;
        _closing = false;
        View.Interactable = true;
        View.Enter();
    }

    private static void PlayCloseSound() => SceneAudio.Instance.PlayClosePopup();
}
