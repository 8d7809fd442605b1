/*
 * Runs the home page: it copies player, store, piggy bank, league and news data from the caches
 * into MainMenuView and answers the view's events by opening other screens. OnPresent creates the
 * hint, fills the page, subscribes to the caches and then either continues the tutorial, asks for
 * a name or considers a rating request. From then on cache updates refresh single areas of the
 * page, until OnDismiss unsubscribes. Tutorial hints are scheduled with a delay, and ShowHint
 * checks the current step only when that delay has passed.
 */
using System.Numerics;
using Engine.Content;
using Engine.Loop;
using Qel;
using Taloran.Client.App;
using Taloran.Client.Data;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Config;
using Taloran.Client.Metagame.Model;
using Taloran.Client.Views.Core;
using Taloran.Client.Views.Tutorial;
using Taloran.Shared.Util;

namespace Taloran.Client.Views.Home;

/// <summary>The home page: shows the player's progress and opens other screens.</summary>
public sealed partial class MainMenuViewController(
    Template template,
    SceneWireframe wireframe,
    ViewControllerFactory factory,
    ViewFactory viewFactory,
    CacheCollection caches,
    ConfigCollection configs,
    BattleFactories battles)
    : RootViewController<MainMenuView>(template, wireframe)
{
    private const float FirstHintDelay = 0.75f;
    private const float HintDelay = 0.05f;
    private const float ChestHintDelay = 1.25f;
    /// <summary>
    /// Stores 1 if the player closed the name popup with the default name, so that OnPresent does
    /// not ask again each time.
    /// </summary>
    private const string NamelessKey = "staysNameless";

    private static readonly Vector2 ChestHintSize = new(190, 230);

    /// <summary>
    /// Created in OnPresent because it needs the view, and used by the tap handlers and
    /// OnReturnToTop, which must not run earlier.
    /// </summary>
    private TutorialHint _hint = null!;

    /// <summary>Whether the page shows a full piggy bank.</summary>
    public bool IsShowingPiggyBank => View.IsShowingPiggyBank;

    private PlayerCache Player => caches.PlayerCache;

    private TutorialCache Tutorial => caches.TutorialCache;

    /// <summary>
    /// Null if there is no page holder; messages and requests for the store are then dropped
    /// silently.
    /// </summary>
    private PageHolderViewController? PageHolder => Wireframe.PageController;

    /// <summary>
    /// The tutorial may have moved on while another screen was on top, so the old hint goes, the
    /// panels are hidden again and a new hint is scheduled.
    /// </summary>
    public override void OnReturnToTop()
    {
        _hint.Hide();
        HideNonTutorialViews();
        PageHolder?.OnReturnToTop();
        ScheduleHint(HintDelay);
    }

    protected override void OnPresent()
    {
        _hint = new TutorialHint(viewFactory, View);
        SetupView();
        // Each of these five subscriptions has its counterpart in OnDismiss. A new one must be
        // added in both places, or its source would go on calling a page that has been dismissed.
        Configurations.OnChanged += UpdateNews;
        Player.CacheUpdated += SetupPlayer;
        caches.ChestCache.CacheUpdated += SetupChests;
        caches.StoreCache.CacheUpdated += SetupSpecialOffer;
        caches.PiggyBankCache.CacheUpdated += OnPiggyBankUpdated;
        HideNonTutorialViews();
        // At most one of these requests is made, so that popups and hints do not compete. The
        // tutorial steps come first, then a missing name, and the rating request comes last.
        if (Tutorial.CurrentStep == TutorialStep.InputName)
            AskForName();
        else if (Tutorial.CurrentStep is TutorialStep.OpenChest or TutorialStep.FirstBattle)
            ScheduleHint(FirstHintDelay);
        // If the servers did not know the account, they have created a new one with the default name.
        else if (Player.Name == PlayerName.Default && AccountPrefs.GetInt(NamelessKey) == 0)
            AskForName();
        else
            Rating.CheckRatingRequest(this);
        // One routine turns missed battles into notices, the other shows them, but only while the
        // tutorial is done, no popup is open and the page holder is the current screen.
        View.StartRoutine(MissedBattleNotices.Watch(caches, factory.HomeNotices));
        View.StartRoutine(factory.HomeNotices.ShowOn(
            this,
            () => PresentedViewController == null && Tutorial.TutorialDone && Wireframe.CurrentViewController == PageHolder));
    }

    protected override void OnDismiss()
    {
        Configurations.OnChanged -= UpdateNews;
        Player.CacheUpdated -= SetupPlayer;
        caches.ChestCache.CacheUpdated -= SetupChests;
        caches.StoreCache.CacheUpdated -= SetupSpecialOffer;
        caches.PiggyBankCache.CacheUpdated -= OnPiggyBankUpdated;
    }

    private void SetupView()
    {
        View.BattleButtonAction += OpenMatchmaking;
        View.PracticeButtonAction += () => PracticeMatch.Start(Wireframe, caches, battles);
        View.RankingButtonAction += OpenRanking;
        View.ProfileButtonAction += () => factory.CreatePlayerProfilePopupViewController(Wireframe).PresentOver(Wireframe.CurrentViewController!);
        View.TrophiesButtonAction += () => ShowMessage("Win battles to gain more trophies.");
        View.SettingsButtonAction += OpenSettings;
        View.SpecialOfferButtonAction += () => PageHolder?.PresentStore(ScrollToArea.SpecialOffers);
        View.PiggyBankButtonAction += () => PageHolder?.PresentStore(ScrollToArea.PiggyBank);
        View.ArenaButtonAction += () => Wireframe.PresentArena(0);
        View.WinningLadderButtonAction += OpenLeague;
        View.NewsButtonAction += OpenNews;
        SetupChests();
        SetupPlayer();
        SetupSpecialOffer();
        UpdateNews();
        SetupPiggyBank();
        caches.LeagueCache.UpdateLeagueRanking();
        // No follow-up is needed here; the call only sets the arrows and shows a prize that may be
        // waiting.
        ShowLeagueStatus(null);
    }

    private void SetupPlayer()
    {
        View.SetupPlayerInfo(Player.Name, Player.Score, ClientDatasets.Instance.Flags.Find(Player.Locale)?.Sprite);
        var next = configs.PlayerConfig.GetArenaData(Player.Arena + 1);
        // If there is no next arena, -1 makes the view show the text for the highest one. With a
        // minimum score of 400 and 360 trophies, the player is told that 40 are missing.
        View.SetupArenaInfo(Player.CurrentArena?.Name ?? "", next == null ? -1 : next.MinScore - Player.Score);
    }

    /// <summary>
    /// Stays at 0 during the tutorial, so that the badge does not draw new players away from it.
    /// </summary>
    private void UpdateNews() => View.NewsCount = Tutorial.TutorialDone ? Configurations.Inbox.NewsCount : 0;

    /// <summary>
    /// Shows the first offer that is in stock, unless the tutorial is still running, the offer has
    /// expired or a full piggy bank takes precedence.
    /// </summary>
    private void SetupSpecialOffer()
    {
        var bundle = caches.StoreCache.ArenaOfferBundle;
        var offer = bundle?.Offers.FirstOrDefault(static offer => offer.Stock > 0);
        // Without a bundle there is no offer either, so the substitute value 1 never reaches the
        // view.
        var expiresAt = TimeUtils.ConvertLongToDateTime(bundle?.Expiration ?? 1);
        if (Tutorial.TutorialDone && offer != null && caches.PiggyBankCache is not { PiggyBank: not null, IsFull: true } && expiresAt > AppDateTime.UtcNow)
            View.ShowSpecialOffer(string.IsNullOrEmpty(offer.Name) ? "Arena Pack" : offer.Name, expiresAt);
        else
            View.HideSpecialOffer();
    }

    private void SetupPiggyBank()
    {
        var (bank, panel) = (caches.PiggyBankCache, View.PiggyBankPanel);
        // The panel appears only for a bank that is full and can be opened. The values below are
        // still set while it is hidden, as long as there is a bank.
        panel.Object.ActiveSelf = bank is { PiggyBank: not null, CanBeOpened: true, IsFull: true };
        if (bank.PiggyBank == null)
            return;
        panel.SetupPiggyBankProgress(bank.PiggyBankProgress);
        panel.SetupExpirationTime(TimeUtils.ConvertLongToDateTime(bank.PiggyBank.ExpiresAt));
        panel.SetState(bank.CanBeOpened, bank.IsFull);
    }

    private void OnPiggyBankUpdated()
    {
        if (!Tutorial.TutorialDone)
            return;
        var bank = caches.PiggyBankCache;
        SetupPiggyBank();
        // Must follow each change of the bank, because a full one hides the special offer.
        SetupSpecialOffer();
        if (!View.IsShowingPiggyBank)
            return;
        // The rewards are read from the bank before ResetRewardsDiff clears the difference, so the
        // two calls must keep this order. The callbacks mark the bank as animating for as long as
        // the animation runs.
        View.PiggyBankPanel.RunRewardsAnimationIfNecessary(() => bank.IsAnimating = true, () => bank.IsAnimating = false, PiggyBankRewards.Of(bank), null);
        bank.ResetRewardsDiff();
    }

    private void OpenMatchmaking()
    {
        Analytics.OpenMatchmaking();
        Wireframe.PresentMatchmaking();
    }

    private void OpenRanking()
    {
        Analytics.OpenRanking();
        Wireframe.PresentRanking(RankingContext.Global);
    }

    private void OpenSettings()
    {
        Analytics.OpenSettings();
        Wireframe.PresentSettings();
    }

    private void OpenNews()
    {
        Analytics.OpenNews();
        Wireframe.PresentNews(Configurations.Inbox);
        // Counts again, since opening the news may change how many messages are unseen.
        UpdateNews();
    }

    private void OpenLeague()
    {
        Analytics.OpenBrambleLeague();
        // Opens the ranking through a callback, so that a waiting prize is shown first and the
        // ranking follows when its popup closes.
        ShowLeagueStatus(() =>
        {
            Wireframe.PresentRanking(RankingContext.League);
            View.LeaguePanel.SetupArrows(false, false);
        });
    }

    /// <summary>Shows how the player has moved in the league. If there is a prize, shows it before continuing.</summary>
    private void ShowLeagueStatus(Action? next)
    {
        var (current, last) = (caches.LeagueCache.CurrentPositionInLeague, LeagueCache.LastSavedPosition);
        // A lower position is better, and a negative saved one means that there is nothing to
        // compare. Moving from 5 to 3 sets the first arrow, from 3 to 5 the second, and an
        // unchanged position neither.
        View.LeaguePanel.SetupArrows(last >= 0 && current < last, last >= 0 && current > last);
        var position = LeagueCache.GetPrizePosition;
        // Without a prize position above 0, or without a configured chest for it, the method
        // continues at once.
        if (position > 0 && configs.ChestConfig.GetChest(LeagueCache.GetPrize(position), Player.Arena) is { } prize)
        {
            var popup = factory.CreateLeagueRewardPopupViewController(Wireframe, prize, position);
            popup.AfterCloseCallback += next;
            popup.PresentOver(Wireframe.CurrentViewController!);
        }
        else
            next?.Invoke();
    }

    private void ShowMessage(string message) => PageHolder?.ShowMessageFeedback(message);

    private void HideNonTutorialViews()
    {
        if (!Tutorial.TutorialDone)
            View.HideNonTutorialViews(showBattleButton: Tutorial.CurrentStep == TutorialStep.FirstBattle);
    }

    /// <summary>
    /// Serves both the tutorial and players who still have the default name. Only in the tutorial
    /// does closing the popup also complete a step.
    /// </summary>
    private void AskForName()
    {
        var popup = factory.CreateChangeNameViewController(Wireframe, isTutorial: true);
        popup.CloseCallback += () =>
        {
            AccountPrefs.SetInt(NamelessKey, Player.Name == PlayerName.Default ? 1 : 0);
            AccountPrefs.Save();
            if (Tutorial.CurrentStep != TutorialStep.InputName)
                return;
            // Has to come before SetupChests, which returns early until this step is complete.
            Tutorial.CompleteStep(TutorialStep.InputName);
            SetupChests();
        };
        popup.PresentOver(Wireframe.CurrentViewController!);
    }

    /// <summary>
    /// The token belongs to this page, so a hint that is still waiting is dropped when the page
    /// goes away.
    /// </summary>
    private void ScheduleHint(float delay) => AsyncUtils.DelayAsyncAction(ShowHint, delay, CancellationToken).Detach();

    private void ShowHint()
    {
        // A hint would lie over the open popup. OnReturnToTop schedules another one later.
        if (PresentedViewController != null)
            return;
        // The hint runs the same handler as the real button, so both ways lead to matchmaking.
        if (Tutorial.CurrentStep == TutorialStep.FirstBattle)
            _hint.Show(View.TutorialArea, View.BattleButton.Rectangle, View.OnBattleButton);
        else if (Tutorial.CurrentStep != TutorialStep.OpenChest)
            return;
        else if (FindMatchChest(1) is { } chest && ChestSlot.GetChestState(chest) == ChestSlot.ChestState.Unlocking)
        {
            // While the chest is unlocking, a tap on it would offer to open it for gems. Waits until it can be opened for free.
            ScheduleHint(chest.SecondsToUnlock);
        }
        else
            _hint.Show(View.TutorialArea, View.MatchChestSlots[0].Rectangle, () => HandleMatchSlotClicked(1), ChestHintDelay, ChestHintSize);
    }
}
