using Engine;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Logging;

namespace Taloran.Client.Views.Core;

/// <summary>The controller of one screen. It can present one other screen on top of its own, which can present another, and so on.</summary>
public abstract class ViewController
{
    private const string LogTag = "ViewController";

    private CancellationTokenSource _cancellation = new();

    /// <summary>The controller that presents this one, or null.</summary>
    public ViewController? ParentViewController { get; private set; }

    /// <summary>The controller that this one presents, or null.</summary>
    public ViewController? PresentedViewController { get; private set; }

    /// <summary>The object of the screen, or null when there is none any more.</summary>
    public abstract SceneObject? ViewObject { get; }

    /// <summary>Whether the screen is gone for good, or will be at the end of this frame.</summary>
    public bool ViewDestroyed { get; private set; }

    /// <summary>Whether the screen plays animations when pages change.</summary>
    public virtual bool HasAnimatedTranslation => false;

    /// <summary>Whether people tap on and on through the screen, as through a chest.</summary>
    protected virtual bool ExpectsRapidTaps => false;

    /// <summary>Cancelled when the screen is dismissed: hand it to everything that the screen waits for.</summary>
    public CancellationToken CancellationToken => _cancellation.Token;

    /// <summary>The last controller of the chain that begins with this one.</summary>
    public ViewController TopMostViewController
    {
        get
        {
            var top = this;
            while (top.PresentedViewController != null)
                top = top.PresentedViewController;
            return top;
        }
    }

    /// <summary>Shows another screen on top of this one.</summary>
    public void PresentViewController(ViewController viewController)
    {
        if (PresentedViewController == viewController)
        {
            Logger.LogWarn(LogTag, "Trying to present same ViewController.");
            return;
        }
        if (PresentedViewController != null)
        {
            Logger.LogError(LogTag, $"Already presenting a view controller {PresentedViewController.GetType().Name}, cannot present {viewController.GetType().Name}");
            return;
        }
        PresentedViewController = viewController;
        var screen = viewController.ViewObject!;
        screen.ActiveSelf = true;
        screen.SetParent(ViewObject);
        viewController.ParentViewController = this;
        viewController.Begin();
        screen.Rectangle?.Stretch();
    }

    /// <summary>Takes a screen that this one presents off the screen.</summary>
    /// <param name="destroyAbove">Whether all that lies on it goes for good, before it. Else that takes its place.</param>
    public void DismissViewController(ViewController viewController, bool destroyAbove = false)
    {
        if (destroyAbove && viewController.PresentedViewController is { } covering)
        {
            viewController.DismissViewController(covering, destroyAbove);
            covering.OnPresenterDestroyed();
        }
        viewController.Dismiss();
        var above = viewController.PresentedViewController;
        // Moves over before the screen is hidden: routines end with whatever is hidden even for a moment.
        above?.ViewObject?.SetParent(ViewObject);
        if (viewController.ViewObject is { } screen)
        {
            screen.SetParent(null);
            screen.ActiveSelf = false;
        }
        viewController.ParentViewController = viewController.PresentedViewController = null;
        above?.ParentViewController = this;
        if (PresentedViewController == viewController)
            PresentedViewController = above;
    }

    /// <summary>Begins the screen's work, whether or not it was shown before.</summary>
    protected void Begin()
    {
        if (_cancellation.IsCancellationRequested)
            _cancellation = new CancellationTokenSource();
        IgnoreRepeatedClicks(this);
        OnPresent();
    }

    /// <summary>Ends the screen's work without taking it away.</summary>
    public void Dismiss()
    {
        IgnoreRepeatedClicks(ParentViewController);
        OnDismiss();
        _cancellation.Cancel();
    }

    /// <summary>Lets the parent dismiss this screen, if there is one.</summary>
    public void AutoDismiss(bool destroy)
    {
        ParentViewController?.DismissViewController(this, destroyAbove: destroy);
        if (destroy)
            DestroyView();
    }

    /// <summary>Destroys the screen's object, which can still be used until the frame ends.</summary>
    public void DestroyView()
    {
        ViewDestroyed = true;
        ViewObject?.Destroy();
    }

    /// <summary>Called when a popup over this screen closes.</summary>
    public virtual void OnReturnToTop()
    {
    }

    public virtual void DoEnterAnimation()
    {
    }

    public virtual void DoExitAnimation()
    {
    }

    /// <summary>Called when the screen below this one is gone for good.</summary>
    protected virtual void OnPresenterDestroyed() => DestroyView();

    /// <summary>Called when the screen is shown, before it has its final place and size.</summary>
    protected virtual void OnPresent()
    {
    }

    /// <summary>Called when the screen goes away: give back event subscriptions here.</summary>
    protected virtual void OnDismiss()
    {
    }

    /// <summary>Makes an instance of a screen's template and answers the component on its root that shows it.</summary>
    protected static T Instantiate<T>(Template template, SceneObject? parent = null) where T : Component
    {
        var screen = EngineHost.Current!.Instantiate(template, parent: parent);
        return screen.Get<T>() ?? throw new ArgumentException($"Template '{template}' has no {typeof(T).Name}.", nameof(template));
    }

    /// <summary>Keeps the taps of somebody who taps again and again from what the first has opened or uncovered.</summary>
    private void IgnoreRepeatedClicks(ViewController? shown)
    {
        var pointer = EngineHost.Current!.Interface.Pointer;
        if (shown is { ExpectsRapidTaps: true })
            pointer.IgnoreRepeats();
        else
            pointer.IgnoreSeries(includesSlowClicks: ExpectsRapidTaps);
    }
}

/// <summary>A controller that knows its screen's view.</summary>
public abstract class ViewController<T>(Template template) : ViewController where T : View
{
    public T View { get; } = Instantiate<T>(template);

    public override SceneObject? ViewObject => View.Exists() ? View.Object : null;
}
