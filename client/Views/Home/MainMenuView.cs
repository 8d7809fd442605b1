/*
 * Holds the visible parts of the home page and turns button presses into events, without deciding
 * what a press leads to. MainMenuViewController subscribes to these events, fills in the texts
 * through the setup methods, and works directly with the chest slots, piggy bank and league panel
 * that are exposed here. During the tutorial it also calls HideNonTutorialViews to reduce the page
 * to what the current step needs.
 */
using Engine.Content;
using Engine.Graphics;
using Engine.Interface;
using Engine.Scenes;
using Taloran.Client.App;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Home;

/// <summary>The home page, which players see between battles.</summary>
public sealed class MainMenuView : AnimatedPageView
{
    [Authored]
    private Rectangle _tutorialPanel = null!;

    [Authored]
    private Image _playerFlagImage = null!;

    [Authored]
    private Text _playerNameText = null!;

    [Authored]
    private Text _playerTrophiesText = null!;

    [Authored]
    private SceneObject _arenaPanel = null!;

    [Authored]
    private Text _arenaNameText = null!;

    [Authored]
    private Text _arenaNextText = null!;

    [Authored]
    private TimeRemainingPanel _offerPanel = null!;

    [Authored]
    private Text _offerName = null!;

    [Authored]
    private BadgeView _newsBadge = null!;

    /// <summary>
    /// Raised by OnBattleButton, which the tutorial hint calls too, so subscribers cannot tell a
    /// tap on the hint from one on the button.
    /// </summary>
    public event Action? BattleButtonAction;

    public event Action? RankingButtonAction;

    public event Action? PracticeButtonAction;

    public event Action? ProfileButtonAction;

    public event Action? TrophiesButtonAction;

    public event Action? SettingsButtonAction;

    public event Action? SpecialOfferButtonAction;

    public event Action? PiggyBankButtonAction;

    public event Action? WinningLadderButtonAction;

    public event Action? ArenaButtonAction;

    public event Action? NewsButtonAction;

    /// <summary>
    /// Public because the tutorial hint needs its rectangle to point at the button.
    /// </summary>
    [Authored]
    public Button BattleButton { get; private set; } = null!;

    /// <summary>The position from which new chests jump into their slots.</summary>
    [Authored]
    public Rectangle MainPanel { get; private set; } = null!;

    /// <summary>The slots for chests that were won in battle, starting with number 1.</summary>
    [Authored]
    public ChestView[] MatchChestSlots { get; private set; } = [];

    [Authored]
    public VictoryChestView VictoryChestSlot { get; private set; } = null!;

    [Authored]
    public FreeChestView FreeChestSlot { get; private set; } = null!;

    [Authored]
    public PiggyBankAnimator PiggyBankPanel { get; private set; } = null!;

    [Authored]
    public LeaguePanel LeaguePanel { get; private set; } = null!;

    /// <summary>The parent object for hints to new players.</summary>
    public SceneObject TutorialArea => _tutorialPanel.Object;

    /// <summary>
    /// The controller checks this after a piggy bank update to decide whether to run the rewards
    /// animation.
    /// </summary>
    public bool IsShowingPiggyBank => PiggyBankPanel.Object.Active;

    /// <summary>The number of messages that the player has not seen.</summary>
    public int NewsCount
    {
        set => _newsBadge.Setup(value);
    }

    /// <summary>
    /// The flag is null if the player's locale has no entry among the flags.
    /// </summary>
    public void SetupPlayerInfo(string name, int trophies, Sprite? flag)
    {
        _playerNameText.Content = name;
        _playerTrophiesText.Content = StringUtils.GetSpacedString(trophies);
        _playerFlagImage.Sprite = flag;
    }

    /// <param name="trophiesToNext">The trophies that are missing for the next arena, or -1 in the last one.</param>
    public void SetupArenaInfo(string arenaName, int trophiesToNext)
    {
        _arenaNameText.Content = arenaName.ToUpperInvariant();
        // Only a negative number selects the text for the last arena. With 40 the label counts 40
        // trophies to the next arena, and 0 still counts as a distance.
        _arenaNextText.Content = trophiesToNext < 0 ? "HIGHEST ARENA" : $"{StringUtils.FormatCount(trophiesToNext, "TROPHY", "TROPHIES")} TO NEXT ARENA";
    }

    /// <summary>Shows an offer until it expires.</summary>
    public void ShowSpecialOffer(string name, DateTime expiresAt)
    {
        _offerName.Content = name;
        _offerPanel.SetupWithExpirationTime(expiresAt, null);
    }

    /// <summary>
    /// Leaves the old name in place, which does no harm because ShowSpecialOffer sets the name and
    /// the time again.
    /// </summary>
    public void HideSpecialOffer() => _offerPanel.Object.ActiveSelf = false;

    /// <summary>Hides the panels that new players do not need yet.</summary>
    public void HideNonTutorialViews(bool showBattleButton)
    {
        // Only switches panels off; nothing here brings them back. The match chest slots are left
        // out of the list because the tutorial has a step in which the player opens the first of
        // them.
        foreach (var panel in new[] { VictoryChestSlot.Object, FreeChestSlot.Object, LeaguePanel.Object, _offerPanel.Object, _arenaPanel })
            panel.ActiveSelf = false;
        // Set in both directions, unlike the panels above, so that the button can appear once the
        // tutorial reaches the first battle.
        BattleButton.Object.ActiveSelf = showBattleButton;
    }

    public void OnBattleButton() => BattleButtonAction?.Invoke();

    public void OnRankingButton() => RankingButtonAction?.Invoke();

    public void OnPracticeButton() => PracticeButtonAction?.Invoke();

    public void OnProfileButton() => ProfileButtonAction?.Invoke();

    public void OnTrophiesButton() => TrophiesButtonAction?.Invoke();

    public void OnSettingsButton() => SettingsButtonAction?.Invoke();

    public void OnSpecialOfferButton() => SpecialOfferButtonAction?.Invoke();

    public void OnPiggyBankButton() => PiggyBankButtonAction?.Invoke();

    public void OnWinningLadderButton()
    {
        // Comes before the event because its subscriber may open a popup or the ranking and then
        // set the arrows of the same panel.
        LeaguePanel.KillAnimation();
        WinningLadderButtonAction?.Invoke();
    }

    public void OnArenaButton() => ArenaButtonAction?.Invoke();

    public void OnNewsButton() => NewsButtonAction?.Invoke();
}
