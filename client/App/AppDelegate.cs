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

/// <summary>The root component of the game. Starts the game and restarts it after the tutorial's battles or when the account changes.</summary>
/// <param name="createClient">Creates a client that is not connected yet.</param>
public sealed class AppDelegate(ContentLibrary library, Func<MetagameClient> createClient) : Component
{
    // Prevents an endless loop: without it, an error during a report would be reported too.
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
        // Starts calculating the checksum in the background because the first sign-in needs it.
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

    /// <summary>Restarts the game with the data that is stored on this device.</summary>
    public void RestartApplication(string reason) => Host.Post(() =>
    {
        // Deferred because the caller may belong to the part of the game that this destroys.
        Observability.LogBreadcrumb($"Application restart requested: {reason}");
        _initializer?.Destroy();
        Initialize().Detach();
    });

    private async Task Initialize()
    {
        var initializer = _initializer = new Initializer(library, _basicVcFactory, _battles, createClient(), RestartApplication);
        PlayMoneyPopup.Install(Host, initializer.Wireframe, _basicVcFactory);
        TestLoginViewController.Install(Host, initializer.Wireframe, library);
        // Shows the loading screen first. The game can connect while the services below are set up.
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
        // Fatal errors cannot wait for the next frame.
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
            // Ignored because reporting this error would probably fail too.
        }
        _isReporting = false;
        if (Configurations.Base.ForceCrashOnException)
            Environment.FailFast(text);
        if (Configurations.Base.ForceCloseOnException)
            Host.Application.Quit();
    }
}
