/*
 * Builds chest popups and chest-opening screens in two steps: a private helper passes the shared
 * dependencies to the constructor, and the public method then calls the one setup method that fits
 * the chest's source. Callers receive a controller that is already set up but not yet presented.
 * Some of these methods do more than build, since claiming a league prize or opening a chest
 * begins during creation.
 */
using Taloran.Client.Metagame.Model;
using Taloran.Client.Views.Chests;

namespace Taloran.Client.Views.Core;

// Creates the popups for chests and the screens that open them.
public sealed partial class ViewControllerFactory
{
    public ChestPopupViewController CreateChestPopupViewController(SceneWireframe wireframe, ChestSlot slot, Chest chest)
    {
        var popup = CreateChestPopup(wireframe);
        popup.SetupWithChest(slot, chest);
        return popup;
    }

    /// <param name="purchase">Buys the chest.</param>
    public ChestPopupViewController CreateChestPopupViewController(SceneWireframe wireframe, OrderData order, Chest chest, Action<OrderData> purchase)
    {
        var popup = CreateChestPopup(wireframe);
        popup.SetupWithOrder(order, chest, purchase);
        return popup;
    }

    /// <summary>Claims the player's league prize and creates the popup that presents it.</summary>
    public ChestPopupViewController CreateLeagueRewardPopupViewController(SceneWireframe wireframe, Chest chest, int position)
    {
        // Claims the prize before the popup exists, so call this method once per prize and not
        // merely to prepare a popup.
        clients.StoreClient.Reward(chest.ChestId);
        var popup = CreateChestPopup(wireframe);
        popup.SetupLeagueReward(position, chest);
        return popup;
    }

    /// <param name="delay">Seconds until the request is sent to the servers.</param>
    public ChestOpeningViewController CreateChestOpeningViewControllerForChest(SceneWireframe wireframe, ChestSlot slot, Chest chest, float delay = 0)
    {
        var screen = CreateChestOpening(wireframe);
        // Opening begins here, before the caller has presented the screen. The delay counts from
        // this call.
        screen.OpenChestSlot(slot, chest, delay);
        return screen;
    }

    /// <param name="cost">The price in gems for opening the chest early.</param>
    public ChestOpeningViewController CreateChestOpeningViewControllerForHurriedChest(SceneWireframe wireframe, ChestSlot slot, Chest chest, int cost)
    {
        var screen = CreateChestOpening(wireframe);
        // Takes the price from the caller, which must pass the amount that the player agreed to.
        screen.OpenHurryChest(slot, chest, cost);
        return screen;
    }

    /// <summary>
    /// Opens a chest that occupies no slot, so only the chest itself is passed on.
    /// </summary>
    public ChestOpeningViewController CreateChestOpeningViewControllerForReward(SceneWireframe wireframe, Chest chest)
    {
        var screen = CreateChestOpening(wireframe);
        screen.OpenRequestReward(chest);
        return screen;
    }

    public ChestOpeningViewController CreateChestOpeningViewControllerForPiggyBank(SceneWireframe wireframe)
    {
        // No chest is passed in, unlike in the other opening methods.
        var screen = CreateChestOpening(wireframe);
        screen.OpenPiggyBank();
        return screen;
    }

    /// <summary>
    /// Shared by the slot, order and league popups. The result has no content until one of the
    /// popup's setup methods is called.
    /// </summary>
    private ChestPopupViewController CreateChestPopup(SceneWireframe wireframe) =>
        new(library.Template("ChestPopupView"), wireframe, this, viewFactory, caches, configs.ChestConfig, clients.ChestClient);

    /// <summary>
    /// Shared by the opening methods, so a new constructor dependency is added only here. The
    /// caller must choose what to open.
    /// </summary>
    private ChestOpeningViewController CreateChestOpening(SceneWireframe wireframe) =>
        new(library.Template("ChestOpeningView"), wireframe, this, viewFactory, caches, battles.Data.CardDataset, clients.ChestClient);
}
