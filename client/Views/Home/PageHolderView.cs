using System.Numerics;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Home;

/// <summary>The bars around the pages and the icons that fly over them.</summary>
public sealed class PageHolderView : View
{
    [Authored]
    private Flight[] _flights = [];

    [Authored]
    private CurrencyAnimator _currencyAnimator = null!;

    [Authored]
    private Rectangle _tutorialPanel = null!;

    [Authored]
    private Rectangle _piggyBankDestination = null!;

    [Authored]
    private SceneObject _table = null!;

    [Authored]
    public TopBarView TopBar { get; private set; } = null!;

    [Authored]
    public BottomBarView BottomBar { get; private set; } = null!;

    [Authored]
    public FeedbackMessageView FeedbackView { get; private set; } = null!;

    /// <summary>The piggy bank that slides in when something falls into it. Only used on pages that do not show one themselves.</summary>
    [Authored]
    public PiggyBankAnimator PiggyBankAnimator { get; private set; } = null!;

    [Authored]
    public ChestWatcher ChestWatcher { get; private set; } = null!;

    [Authored]
    public OfferWatcher OfferWatcher { get; private set; } = null!;

    [Authored]
    public PiggyBankWatcher PiggyBankWatcher { get; private set; } = null!;

    public event Action? PiggyBankButtonAction;

    /// <summary>The offset at which the piggy bank is visible.</summary>
    public Vector2 PiggyBankDestination => _piggyBankDestination.Offset;

    /// <summary>Whether a table behind the pages covers the bright scenery.</summary>
    public bool HasTable { set => _table.ActiveSelf = value; }

    /// <summary>The parent object for hints to new players.</summary>
    public SceneObject TutorialArea => _tutorialPanel.Object;

    public void OnClickPiggyBank() => PiggyBankButtonAction?.Invoke();

    /// <summary>Shows icons that fly to the destination.</summary>
    /// <param name="origin">Where the icons come from, or null for the usual place.</param>
    public void DoSoftCurrencyAnimation(int amount, Vector3 destination, Vector3? origin = null) =>
        DoAnimation(TopBarDiffType.Soft, amount, destination, origin);

    /// <inheritdoc cref="DoSoftCurrencyAnimation"/>
    public void DoHardCurrencyAnimation(int amount, Vector3 destination, Vector3? origin = null) =>
        DoAnimation(TopBarDiffType.Hard, amount, destination, origin);

    /// <inheritdoc cref="DoSoftCurrencyAnimation"/>
    public void DoXPAnimation(int amount, Vector3 destination, Vector3? origin = null) => DoAnimation(TopBarDiffType.Experience, amount, destination, origin);

    /// <inheritdoc cref="DoSoftCurrencyAnimation"/>
    public void DoCommonCardAnimation(int amount, Vector3 destination, Vector3? origin = null) =>
        DoAnimation(TopBarDiffType.CommonCard, amount, destination, origin);

    /// <inheritdoc cref="DoSoftCurrencyAnimation"/>
    public void DoRareCardAnimation(int amount, Vector3 destination, Vector3? origin = null) =>
        DoAnimation(TopBarDiffType.RareCard, amount, destination, origin);

    /// <inheritdoc cref="DoSoftCurrencyAnimation"/>
    public void DoEpicCardAnimation(int amount, Vector3 destination, Vector3? origin = null) =>
        DoAnimation(TopBarDiffType.EpicCard, amount, destination, origin);

    private void DoAnimation(TopBarDiffType kind, int amount, Vector3 destination, Vector3? origin = null)
    {
        var flight = Array.Find(_flights, flight => flight.Kind == kind)!;
        _currencyAnimator.Run(flight.Icon, amount, origin ?? flight.Origin.Object.Position, destination);
    }

    /// <param name="Icon">The template of a flying icon.</param>
    /// <param name="Origin">Where the icons usually come from.</param>
    private sealed record Flight(TopBarDiffType Kind, Template Icon, Rectangle Origin);
}
