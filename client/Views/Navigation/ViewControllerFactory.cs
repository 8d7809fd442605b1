using Engine.Content;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Client;
using Taloran.Client.Metagame.Config;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Gameplay;
using Taloran.Client.Views.Home;
using Taloran.Client.Views.Tutorial;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Views.Core;

/// <summary>Creates the controllers of the screens and injects their dependencies.</summary>
/// <param name="restart">Restarts the game. The argument is the reason.</param>
public sealed partial class ViewControllerFactory(
    ContentLibrary library,
    BasicViewControllerFactory basicFactory,
    ConfigCollection configs,
    CacheCollection caches,
    ClientFactory clients,
    ViewFactory viewFactory,
    BattleFactories battles,
    Action<string> restart)
{
    /// <summary>Notices that the player must read on the home page.</summary>
    public HomeNotices HomeNotices { get; } = new(basicFactory);

    /// <summary>Creates a popup that closes when the player taps outside it.</summary>
    public GenericPopupViewController CreateGenericPopupVc()
    {
        var popup = basicFactory.CreateGenericPopupViewController();
        popup.SetupCloseable();
        return popup;
    }

    public PageHolderViewController CreatePageHolderViewController(SceneWireframe wireframe) =>
        new(library.Template("PageHolderView"), wireframe, this, viewFactory, caches, configs, clients.StoreClient);

    public MainMenuViewController CreateMainMenuViewController(SceneWireframe wireframe) =>
        new(library.Template("MainMenuView"), wireframe, this, viewFactory, caches, configs, battles);

    public MatchmakingViewController CreateMatchmakingController(SceneWireframe wireframe, string? notice) =>
        new(library.Template("MatchmakingView"), wireframe, clients.MatchmakingClient, clients.BattleResultProcessor, battles, caches.PlayerCache, notice);

    public GdprViewController CreateGdprViewController(SceneWireframe wireframe) => new(library.Template("GDPRView"), wireframe);

    public GameplayViewController CreateGameplayViewController(SceneWireframe wireframe, IGameplay gameplay) =>
        new(
        library.Template("GameplayView"),
        wireframe,
        gameplay,
        caches,
        clients,
        CreateResultsViewController,
        basicFactory.CreateGenericPopupViewController,
        isPractice: gameplay.Match.Data == battles.Data.MatchDataset.PracticeMatch);

    /// <param name="step">The tutorial step that the battle belongs to.</param>
    public TutorialGameplayViewController CreateTutorialGameplayViewController(SceneWireframe wireframe, LocalGameplay gameplay, TutorialStep step) => new(
        library.Template("GameplayView"),
        wireframe,
        gameplay,
        caches.TutorialCache,
        CreateResultsViewController,
        basicFactory.CreateGenericPopupViewController,
        viewFactory,
        restart,
        step);

    public TutorialMainMenuViewController CreateTutorialMainMenuViewController(SceneWireframe wireframe) =>
        new(library.Template("TutorialMainMenuView"), wireframe, caches.TutorialCache, battles);

    private ResultsViewController CreateResultsViewController() => new(library.Template("ResultsView"));
}
