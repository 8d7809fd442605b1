using Taloran.Client.Metagame.Model;
using Taloran.Client.Views.Cards;
using Taloran.Client.Views.Progress;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Views.Core;

// Creates the screens for the player's cards and progress.
public sealed partial class ViewControllerFactory
{
    public DeckBuildingViewController CreateDeckBuildingViewController(SceneWireframe wireframe) => new(
        library.Template("DeckBuildingView"), wireframe, this, viewFactory, caches, configs.PlayerConfig, clients.CardCollectionClient, battles);

    /// <param name="showTutorial">Whether a hand points at the upgrade button.</param>
    public CardInfoPopupViewController CreateCardInfoPopupViewController(SceneWireframe wireframe, BuildingCardData data, bool showTutorial = false)
    {
        var popup = new CardInfoPopupViewController(
            library.Template("CardInfoPopupView"), wireframe, this, viewFactory, caches, configs.CardCollectionConfig, battles.Cards);
        popup.SetupWithData(data, showTutorial);
        return popup;
    }

    /// <summary>Upgrades a card and creates the screen that celebrates it.</summary>
    /// <param name="hardCost">The gems that replace missing coins, or 0.</param>
    public CardUpgradeViewController CreateCardUpgradeViewController(Card card, BuildingCardData data, int hardCost)
    {
        var screen = new CardUpgradeViewController(library.Template("CardUpgradeView"), battles.Cards, clients.CardCollectionClient, caches.PlayerCache);
        screen.Setup(card, data, hardCost);
        return screen;
    }

    public NewCardViewController CreateNewCardViewController(BuildingCardData data)
    {
        var screen = new NewCardViewController(library.Template("NewCardView"), caches.CollectionCache);
        screen.SetupWithData(data);
        return screen;
    }

    public LevelUpViewController CreateLevelUpViewController(int currentLevel, int previousLevel)
    {
        var screen = new LevelUpViewController(library.Template("PlayerLevelUpView"), battles.Cards);
        screen.Setup(currentLevel, previousLevel);
        return screen;
    }

    /// <param name="arenaDiff">How many arenas the player has just moved up, or down if negative.</param>
    public ArenaViewController CreateArenaViewController(SceneWireframe wireframe, int arenaDiff) =>
        new(library.Template("ArenaView"), wireframe, this, viewFactory, caches, configs.PlayerConfig, battles.Data.CardDataset, arenaDiff);
}
