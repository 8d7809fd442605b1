/*
 * Drives the game's screens on the simulated host of TestWindow, with a fresh wireframe for each
 * instance and one content library loaded on first use and shared by all of them. The constructor
 * prepares the host, installs the popup and login screens and presents the loading screen, all
 * before any account exists. EnterHome then creates an account, moves its tutorial forward and
 * hands its caches and clients to the wireframe's factory, which must happen before the page
 * holder is presented.
 */
using System.Numerics;
using Engine;
using Engine.Content;
using Taloran.Client.App;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Views.Account;
using Taloran.Client.Views.Core;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Tests;

/// <summary>The game's screens without a window. The loading screen is shown first.</summary>
public sealed class TestGame : TestWindow
{
    private static readonly Lazy<ContentLibrary> Shipped = new(static () => ContentLibrary.Load(
        ContentFolder.Path, ["battle", "client", "presentation", "screens"], typeof(AppDelegate).Assembly, typeof(GameData).Assembly));

    public TestGame()
    {
        ClientSetup.Prepare(Host, Library);
        Wireframe = new SceneWireframe(BasicVcFactory);
        PlayMoneyPopup.Install(Host, Wireframe, BasicVcFactory);
        TestLoginViewController.Install(Host, Wireframe, Library);
        Host.Application.FocusChanged += Wireframe.OnFocusChanged;
        Host.Application.Paused += Wireframe.OnPauseChanged;
        Wireframe.PresentLoading(new FakeLoadProgress(1), () => Loaded?.Invoke());
    }

    public event Action? Loaded;

    public static ContentLibrary Library => Shipped.Value;

    /// <summary>
    /// This initialiser runs before the constructor of TestWindow, so it may use the static Library
    /// but not Host.
    /// </summary>
    public BasicViewControllerFactory BasicVcFactory { get; } = BasicViewControllerFactory.Create(Library);

    public SceneWireframe Wireframe { get; }

    /// <summary>Shows the home page to a player at the given step of the tutorial.</summary>
    public TestAccount EnterHome(Func<TestAccount> create, TutorialStep step = TutorialStep.Completed)
    {
        Run(0.1);
        var account = create();
        // Only an exact match ends the loop, so the step must be one that Skip can still reach
        // from where the new account stands.
        while (account.Caches.TutorialCache.CurrentStep != step)
            account.Caches.TutorialCache.Skip();
        Wireframe.ViewControllerFactory = new ViewControllerFactory(
            Library,
            BasicVcFactory,
            account.Configs,
            account.Caches,
            account.Clients,
            new ViewFactory(Library),
            BattleFactories.Create(Library),
            account.Restarts.Add);
        Wireframe.PresentPageHolder();
        Run(0.5);
        return account;
    }

    /// <summary>Opens the card at a position on the screen, upgrades it and returns to the previous screen.</summary>
    public void UpgradeAt(Vector2 position)
    {
        Tap(position);
        Run(0.5);
        Tap("UPGRADE");
        Run(4);
        Tap(Host.Display.Size / 3);
        Run(1);
        Tap("Close");
        Run(0.5);
    }
}
