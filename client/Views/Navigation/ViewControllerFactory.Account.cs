using Taloran.Client.App;
using Taloran.Client.Views.Account;
using Taloran.Client.Views.Home;
using Taloran.Client.Views.Ranking;
using Taloran.Shared.Protos;

namespace Taloran.Client.Views.Core;

// Creates the screens for the player's account, rankings and news.
public sealed partial class ViewControllerFactory
{
    public SettingsViewController CreateSettingsViewController(SceneWireframe wireframe) =>
        new(library.Template("SettingsView"), wireframe, this, caches.PlayerCache, caches.TutorialCache, clients.SyncClient);

    public NewsViewController CreateNewsViewController(InboxConfig inbox) => new(library.Template("NewsView"), viewFactory, inbox.Messages);

    /// <param name="isTutorial">Whether the player has not chosen a name yet.</param>
    public ChangeNameViewController CreateChangeNameViewController(SceneWireframe wireframe, bool isTutorial) =>
        new(library.Template("ChangeNameView"), wireframe, this, clients.PlayerClient, caches.PlayerCache, isTutorial);

    /// <summary>Creates the popup with the player's own profile.</summary>
    public PlayerProfilePopupViewController CreatePlayerProfilePopupViewController(SceneWireframe wireframe)
    {
        var popup = CreateProfile(wireframe);
        popup.SetupSelfPlayer(caches);
        return popup;
    }

    /// <summary>Creates the popup with the profile of any player.</summary>
    public PlayerProfilePopupViewController CreatePlayerProfilePopupViewController(SceneWireframe wireframe, Profile profile, PlayerStats stats)
    {
        var popup = CreateProfile(wireframe);
        popup.SetupWithPlayerData(profile, stats);
        return popup;
    }

    /// <param name="context">The ranking to show first.</param>
    public RankingViewController CreateRankingViewController(SceneWireframe wireframe, RankingContext context) =>
        new(library.Template("RankingView"), CreateRankingRows(), caches, clients, CreateProfileOpener(wireframe), context);

    /// <summary>Creates the popup with the ranking of the player's league.</summary>
    public WinningLadderViewController CreateWinningLadderViewController() =>
        new(library.Template("WinningLadderView"), caches.LeagueCache, CreateRankingRows());

    private RankingRows CreateRankingRows() => new(viewFactory, caches.PlayerCache.PublicId);

    private PlayerProfilePopupViewController CreateProfile(SceneWireframe wireframe) =>
        new(library.Template("PlayerProfileView"), wireframe, this, viewFactory, configs, battles, CreateProfileOpener(wireframe));

    private ProfileOpener CreateProfileOpener(SceneWireframe wireframe) => new(wireframe, this, clients.PlayerClient);
}
