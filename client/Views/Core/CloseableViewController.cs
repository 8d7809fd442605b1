using Engine.Content;
using Engine.Interface;
using Engine.Tweens;
using Logging;

namespace Taloran.Client.Views.Core;

/// <summary>Controls a popup, which is shown above the topmost screen and can close itself.</summary>
public abstract class CloseableViewController<T>(Template template) : ViewController<T>(template) where T : AnimatedView
{
    private const string LogTag = "CloseableViewController";

    // How long a popup ignores taps if it opens without a click, in seconds. Nobody can read a popup in less time.
    private const float InputDelay = 0.5f;

    private bool _closing;
    private ViewController? _presentedWhenClosing;
    private int? _minOrder;

    /// <summary>Raised when the popup closes, just before it is dismissed.</summary>
    public event Action? CloseCallback;

    /// <summary>Raised when the popup is gone. Continue to another screen here.</summary>
    public event Action? AfterCloseCallback;

    /// <summary>Whether the back key of a phone should close the popup. Has no effect yet.</summary>
    public bool CloseOnBackPress { get; set; }

    /// <summary>Shows the popup above everything that a controller presents.</summary>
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
        // A popup that opens without a click, for example when the servers respond, may appear under a tap that was meant for
        // something else.
        if (!View.Host.Interface.Pointer.IsClicking)
            DelayInput();
        if (ViewObject?.GetBelow<Canvas>() is not { } canvas)
            return;
        _minOrder ??= canvas.Order;
        canvas.Order = Math.Max(_minOrder.Value, (top.ViewObject?.GetBelow<Canvas>()?.Order ?? 0) + 2);
    }

    /// <summary>Closes the popup with its animation.</summary>
    /// <param name="callback">Called at the end of the animation, before the popup is dismissed.</param>
    public void Close(Action? callback = null) => CloseAnimated(destroy: true, callback);

    /// <summary>Closes the popup and then shows the next screen. Has no effect if the popup is already closing.</summary>
    public void CloseFor(Action next)
    {
        if (_closing)
            return;
        AfterCloseCallback += next;
        Close();
    }

    /// <summary>Closes the popup immediately.</summary>
    /// <param name="destroy">Whether to destroy the popup. Otherwise, it can be shown again.</param>
    public void CloseImmediate(bool destroy)
    {
        CloseCallback?.Invoke();
        // Popups that appeared during the closing animation do not depend on this one, so they stay.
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
        // Ignores further taps while the popup closes.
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
        // A popup that is already closing still completes its animation and raises its events.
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
