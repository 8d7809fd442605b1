using Engine;
using Engine.Content;
using Engine.Loop;
using Engine.Scenes;
using Logging;
using Qel.Modules;
using Taloran.Client.App.ObservabilityServices;
using Taloran.Client.Data;
using Taloran.Client.Metagame.Client;
using Taloran.Client.Views.Account;
using Taloran.Client.Views.Core;
using Taloran.Shared.Util;

namespace Taloran.Client.App;

/// <summary>Starts the game and, when the player has another account or has learned the first lessons, starts it anew.</summary>
/// <param name="createClient">Makes a connection to the servers, which is still to be opened.</param>
public sealed class AppDelegate(ContentLibrary library, Func<MetagameClient> createClient) : Component
{
    // What goes wrong while an error is reported would go wrong again with the next report, for ever.
    [ThreadStatic]
    private static bool _isReporting;

    private readonly BasicViewControllerFactory _basicVcFactory = BasicViewControllerFactory.Create(library);
    private BattleFactories _battles = null!;
    private Initializer? _initializer;

    public SceneWireframe? Wireframe => _initializer?.Wireframe;

    protected override void OnCreated()
    {
        ClientSetup.Prepare(Host, library);
        var game = ClientDatasets.Instance.Game;
        // Beside the start, as the first sign-in needs it.
        Task.Run(() => game.Checksum).Detach();
        Observability.Initialize([LogKind.Error, LogKind.Exception], new FirebaseObservabilityService());
        Observability.OnException += OnException;
        Analytics.Setup();
        _battles = BattleFactories.Create(library);
    }

    protected override void OnStarted()
    {
        QualitySettings.Initialize();
        Initialize().Detach();
    }

    protected override void OnFocusChanged(bool focus) => Wireframe?.OnFocusChanged(focus);

    protected override void OnPaused(bool paused)
    {
        _initializer?.OnPauseChanged(paused);
        if (!paused)
            Configurations.UpdateRemote();
    }

    protected override void OnDestroyed()
    {
        Observability.OnException -= OnException;
        _initializer?.Destroy();
        _initializer = null;
    }

    /// <summary>Starts the game anew with what the player's device remembers by now.</summary>
    public void RestartApplication(string reason) => Host.Post(() =>
    {
        // Deferred: the caller may be part of what ends now.
        Observability.LogBreadcrumb($"Application restart requested: {reason}");
        _initializer?.Destroy();
        Initialize().Detach();
    });

    private async Task Initialize()
    {
        var initializer = _initializer = new Initializer(library, _basicVcFactory, _battles, createClient(), RestartApplication);
        PlayMoneyPopup.Install(Host, initializer.Wireframe, _basicVcFactory);
        TestLoginViewController.Install(Host, initializer.Wireframe, library);
        // Connects while the rest is prepared; the loading screen is seen before that.
        initializer.Initialize();
        await Host.NextFrame();
        if (initializer != _initializer)
            return;
        PlatformManager.Initialize(initializer.PlayerId);
        Analytics.Initialize(initializer.PlayerId);
        await Configurations.Initialize();
    }

    private void OnException(string text)
    {
        if (_isReporting)
            return;
        // Reports at once when the program ends, as no further frame would.
        if (!text.StartsWith(Observability.Fatal, StringComparison.Ordinal))
        {
            Host.Post(() => Report(text));
        }
        else if (EngineHost.Current == Host)
        {
            Report(text);
        }
        else
        {
            using var _ = Host.Enter();
            Report(text);
        }
    }

    private void Report(string text)
    {
        _isReporting = true;
        try
        {
            Analytics.UnhandledException(text);
        }
        catch (Exception)
        {
            // Swallowed: there is nobody left to tell.
        }
        _isReporting = false;
        if (Configurations.Base.ForceCrashOnException)
            Environment.FailFast(text);
        if (Configurations.Base.ForceCloseOnException)
            Host.Application.Quit();
    }
}
