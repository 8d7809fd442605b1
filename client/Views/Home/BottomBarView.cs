/*
 * Connects the tabs and badges of the navigation bar to functions supplied from outside. A click
 * only invokes the stored action; the marked tab changes when SetupButtonsWithContext is called
 * with the new page. Badges work in two steps: SetupBadges hands over the label functions, and
 * UpdateBadges has to be called when their results may have changed.
 */
using Engine.Content;
using Engine.Interface;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Home;

/// <summary>Switches between pages and marks those that need the player's attention.</summary>
public sealed class BottomBarView : Element
{
    [Authored]
    private BottomBarTab[] _tabs = [];

    [Authored]
    private BadgeView _homeBadge = null!;

    [Authored]
    private BadgeView _armyUpgradeBadge = null!;

    [Authored]
    private BadgeView _armyNewCardBadge = null!;

    [Authored]
    private BadgeView _storeBadge = null!;

    private Action? _onHomeButtonClick;
    private Action? _onArmyButtonClick;
    private Action? _onStoreButtonClick;

    public Rectangle HomeTab => FindTab(SceneContext.State.MainMenu);

    public Rectangle DeckTab => FindTab(SceneContext.State.DeckBuilding);

    public Rectangle StoreTab => FindTab(SceneContext.State.Store);

    /// <summary>
    /// Replaces all three actions at once. Until the first call they are null, and clicks do
    /// nothing.
    /// </summary>
    public void SetupBottomBarCallbacks(Action onHome, Action onArmy, Action onStore) =>
        (_onHomeButtonClick, _onArmyButtonClick, _onStoreButtonClick) = (onHome, onArmy, onStore);

    /// <summary>Sets the functions that return the badges' labels. <see cref="UpdateBadges"/> calls them again.</summary>
    public void SetupBadges(Func<string?> home, Func<string?> armyUpgrade, Func<string?> armyNewCard, Func<string?> store)
    {
        _homeBadge.Setup(home);
        _armyUpgradeBadge.Setup(armyUpgrade);
        _armyNewCardBadge.Setup(armyNewCard);
        _storeBadge.Setup(store);
    }

    public void UpdateBadges()
    {
        _homeBadge.UpdateBadge();
        _armyUpgradeBadge.UpdateBadge();
        _armyNewCardBadge.UpdateBadge();
        _storeBadge.UpdateBadge();
    }

    /// <summary>Marks the tab of the open page.</summary>
    public void SetupButtonsWithContext(SceneContext.State state)
    {
        // Each tab gets a call, so the one that was open returns to idle. A state without a tab
        // leaves them all idle.
        foreach (var tab in _tabs)
            tab.View.SetActive(tab.Page == state);
    }

    public void OnHomeButtonClick() => _onHomeButtonClick?.Invoke();

    public void OnArmyButtonClick() => _onArmyButtonClick?.Invoke();

    public void OnStoreButtonClick() => _onStoreButtonClick?.Invoke();

    /// <summary>
    /// The page must have an entry in the authored tabs. Otherwise Find returns null, and reading
    /// its view throws.
    /// </summary>
    private Rectangle FindTab(SceneContext.State page) => Array.Find(_tabs, tab => tab.Page == page)!.View.Rectangle;

    private sealed record BottomBarTab(SceneContext.State Page, BottomBarTabView View);
}
