using Engine;
using Logging;
using Taloran.Client.App;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Home;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Views.Core;

/// <summary>
/// The router between screens. One root screen fills the window, and a loading screen or a pending request can cover it.
/// </summary>
public sealed class SceneWireframe(BasicViewControllerFactory basicViewControllerFactory)
{
    private const string LogTag = "SceneWireframe";
    private const float MinLoadSeconds = 0.5f;

    private LoadingViewController? _loadingViewController;
    private RootViewController? _rootViewController;
    private RequestBlockViewController? _requestVc;
    private GenericPopupViewController? _connectionError;
    private IGameplay? _loadingGameplay;

    public ViewControllerFactory ViewControllerFactory { get; set; } = null!;

    public SceneContext Context { get; } = new();

    /// <summary>The screen above which popups are presented: the loading screen if there is one, otherwise the root.</summary>
    public RootViewController? CurrentViewController => _loadingViewController ?? _rootViewController;

    /// <summary>The home page with its tabs, or null if the root is another screen.</summary>
    public PageHolderViewController? PageController => _rootViewController as PageHolderViewController;

    /// <summary>
    /// Whether there is no root, because the game is starting or <see cref="DismissRoot"/> has removed it. A loading screen may be
    /// visible.
    /// </summary>
    public bool IsStarting => _rootViewController == null;

    /// <summary>Replaces the root. If the root already has the same state, it stays, and the new screen is destroyed.</summary>
    /// <param name="onCompletion">Called with the current screen, whether or not it is the new one.</param>
    public void PresentRootViewController<T>(SceneContext.State state, T viewController, CompletionCallback<T>? onCompletion = null)
        where T : RootViewController
    {
        if (state == Context.Top)
        {
            viewController.DestroyView();
            onCompletion?.Invoke(CurrentViewController as T);
            return;
        }
        Context.Push(state);
        CancelLoadingGameplay();
        _rootViewController?.Destroy();
        _rootViewController = viewController;
        DismissLoading();
        // Starts the music before the screen because the screen may immediately lead to another one with different music.
        SceneAudio.Instance.PlayMusicForScene(state);
        viewController.Present();
        onCompletion?.Invoke(viewController);
    }

    /// <summary>Covers the screen until loading is complete.</summary>
    /// <param name="onCompletion">Called when the loading screen has been removed.</param>
    public void PresentLoadProgress(ILoadProgress loadProgress, CompletionCallback? onCompletion = null) =>
        PresentLoading(loadProgress, () => DismissLoading(onCompletion));

    /// <summary>Covers the screen until <see cref="DismissLoading"/> is called or the root is replaced.</summary>
    /// <param name="completionCallback">Called once when loading is complete.</param>
    public void PresentLoading(ILoadProgress progress, Action? completionCallback = null)
    {
        if (_loadingViewController == null)
        {
            _loadingViewController = basicViewControllerFactory.CreateLoadingViewController();
            _loadingViewController.Present();
        }
        _loadingViewController.SetupLoadProgress(progress, completionCallback);
    }

    public void DismissLoading(CompletionCallback? completion = null)
    {
        _loadingViewController?.Destroy();
        _loadingViewController = null;
        completion?.Invoke();
    }

    /// <summary>
    /// Shows the loading screen while something loads, and then a new root. The loading screen stays long enough to be noticed.
    /// </summary>
    /// <param name="create">Creates the root's controller if loading has succeeded.</param>
    /// <param name="onFailure">Called if loading has failed. It must lead the player to another screen.</param>
    public void PresentWhenLoaded<T>(SceneContext.State state, Task loading, Func<T> create, CompletionCallback<T>? onCompletion, Action onFailure)
        where T : RootViewController
    {
        // This task also completes if loading fails. Otherwise, the loading screen would wait forever.
        var ended = loading.ContinueWith(static _ => { }, TaskContinuationOptions.ExecuteSynchronously);
        PresentLoadProgress(new LoadProgressAverage(new AsyncOperationProgress(ended), new FakeLoadProgress(MinLoadSeconds)), () =>
        {
            if (loading.IsCompletedSuccessfully)
            {
                PresentRootViewController(state, create(), onCompletion);
                return;
            }
            Logger.LogError(LogTag, $"Could not load {state}.", loading.Exception);
            onFailure();
        });
    }

    /// <summary>Shows a new home page, even if one is already open.</summary>
    public void PresentPageHolder(CompletionCallback<PageHolderViewController>? onCompletion = null)
    {
        Context.Clear();
        PresentRootViewController(SceneContext.State.PageHolder, ViewControllerFactory.CreatePageHolderViewController(this), onCompletion);
    }

    /// <summary>Returns to the home page if it was the previous screen or there was none. Otherwise, logs an error.</summary>
    public void PresentLast()
    {
        Context.Pop();
        var last = Context.Pop();
        if (last is SceneContext.State.PageHolder or SceneContext.State.None)
            PresentPageHolder();
        else
            Logger.LogError(LogTag, $"Unable to present last ViewController from [{last}]");
    }

    /// <param name="notice">A message that the player sees first, or null.</param>
    public void PresentMatchmaking(string? notice = null) =>
        PresentRootViewController(SceneContext.State.Matchmaking, ViewControllerFactory.CreateMatchmakingController(this, notice));

    /// <summary>Loads a battle and shows it.</summary>
    public void PresentGameplay(IGameplay gameplay) => PresentBattle(
        gameplay,
        () => ViewControllerFactory.CreateGameplayViewController(this, gameplay),
        () => PresentPageHolder(static pageHolder => pageHolder?.ShowMessageFeedback("Failed to connect to opponent.")));

    /// <summary>Loads a battle of the tutorial and shows it.</summary>
    public void PresentTutorial(TutorialStep step, LocalGameplay gameplay) =>
        PresentBattle(gameplay, () => ViewControllerFactory.CreateTutorialGameplayViewController(this, gameplay, step), PresentTutorialMainMenu);

    /// <summary>Shows the screen that replaces the home page for new players.</summary>
    public void PresentTutorialMainMenu()
    {
        Context.Clear();
        PresentRootViewController(SceneContext.State.MainMenu, ViewControllerFactory.CreateTutorialMainMenuViewController(this));
    }

    /// <summary>Asks the player to accept the game's terms.</summary>
    /// <param name="dismissCallback">Called when the player has accepted the terms. Show the next screen here.</param>
    public void PresentGDPR(Action dismissCallback)
    {
        var screen = ViewControllerFactory.CreateGdprViewController(this);
        screen.Setup(dismissCallback);
        PresentRootViewController(SceneContext.State.Gdpr, screen);
    }

    public void PresentRanking(RankingContext context) => ViewControllerFactory.CreateRankingViewController(this, context).PresentOver(CurrentViewController!);

    public void PresentNews(InboxConfig inbox)
    {
        inbox.MarkSeen();
        ViewControllerFactory.CreateNewsViewController(inbox).PresentOver(CurrentViewController!);
    }

    public void PresentSettings() => ViewControllerFactory.CreateSettingsViewController(this).PresentOver(CurrentViewController!);

    /// <param name="arenaDiff">How many arenas the player has just moved up, or down if negative.</param>
    public void PresentArena(int arenaDiff) => ViewControllerFactory.CreateArenaViewController(this, arenaDiff).PresentOver(CurrentViewController!);

    /// <summary>Tells the player that the servers cannot be reached. Has no effect if a popup already says so.</summary>
    /// <param name="callback">Tries to connect again. Called when the popup has closed.</param>
    /// <param name="advice">What the player can do about it, or null if that is unknown.</param>
    public void PresentConnectionError(Action callback, string? advice = null)
    {
        if (_connectionError?.ParentViewController != null)
            return;
        var popup = _connectionError = basicViewControllerFactory.CreateGenericPopupViewController();
        popup.Setup("Connection Error", advice ?? "Unable to connect with the server. Check your internet connection and try again.");
        popup.AfterCloseCallback += callback;
        popup.SetupSingleButton("Try again", () => popup.Close());
        popup.PresentOver(CurrentViewController!);
    }

    /// <summary>Blocks all input until <see cref="DismissRequesting"/> is called or the root is replaced.</summary>
    public void PresentRequesting(string? text = null, bool opaque = false)
    {
        // Creates a new block if the last one was destroyed together with its root.
        var block = _requestVc is { ViewDestroyed: false } ? _requestVc : _requestVc = basicViewControllerFactory.CreateRequestBlockViewController();
        block.AutoDismiss(destroy: false);
        block.PresentOver(_rootViewController!);
        block.Setup(text, opaque);
    }

    public void DismissRequesting()
    {
        if (_requestVc?.ParentViewController != null)
            _requestVc.CloseImmediate(destroy: false);
    }

    public void OnFocusChanged(bool focus) => _rootViewController?.OnFocusChanged(focus);

    public void OnPauseChanged(bool pause) => _rootViewController?.OnPauseChanged(pause);

    /// <summary>Removes the root and cancels a battle that is still loading.</summary>
    public void DismissRoot()
    {
        CancelLoadingGameplay();
        _rootViewController?.Destroy();
        _rootViewController = null;
        Context.Clear();
    }

    /// <summary>Removes all screens.</summary>
    public void Destroy()
    {
        DismissRoot();
        DismissLoading();
        _requestVc?.DestroyView();
    }

    private void PresentBattle<T>(IGameplay gameplay, Func<T> create, Action onFailure) where T : RootViewController
    {
        _loadingGameplay = gameplay;
        PresentWhenLoaded(SceneContext.State.Gameplay, Load(gameplay), CreateScreen, null, onFailure);

        T CreateScreen()
        {
            _loadingGameplay = null;
            return create();
        }
    }

    /// <summary>Cancels the battle that is still loading, if there is one.</summary>
    private void CancelLoadingGameplay()
    {
        _loadingGameplay?.Stop();
        _loadingGameplay?.Unload();
        _loadingGameplay = null;
    }

    private static async Task Load(IGameplay gameplay)
    {
        // Waits for a frame so that the loading screen is drawn first.
        await EngineHost.Current!.NextFrame();
        gameplay.Load();
    }
}
