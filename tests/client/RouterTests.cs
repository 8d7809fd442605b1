/*
 * Checks in which order root screens and popups open, close and disappear when they are presented
 * through the wireframe. Many tests use the plain screens of a ScreenRecorder, let simulated time
 * pass with _game.Run and compare the text from TakeEvents, which empties the record, so that a
 * later check sees only newer events. Others enter the real home screen or use the game's own
 * popups for requests, errors and level-ups. xUnit creates a new instance for each test, so game
 * and recorder start fresh.
 */
using System.Reflection;
using Engine.Interface;
using Engine.Scenes;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Core;
using Taloran.Client.Views.Progress;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Tests;

public sealed class RouterTests : IDisposable
{
    private readonly TestGame _game = new();
    private readonly ScreenRecorder _recorder = new();

    public RouterTests() => _game.Run(0.1);

    [Fact]
    public void New_root_screen_closes_the_previous_one_and_all_its_popups()
    {
        var (home, first, second) = (_recorder.CreatePage("home"), _recorder.CreatePopup("first"), _recorder.CreatePopup("second"));
        _game.Wireframe.PresentRootViewController(SceneContext.State.PageHolder, home);
        first.PresentOver(home);
        second.PresentOver(home);
        _game.Run(0.1);
        Assert.Equal("home opens, first opens, second opens", _recorder.TakeEvents());
        // Both popups are presented over home, yet the second lies above the first: each new layer
        // raises the order by 2.
        Assert.Equal([0, 2, 4], new ViewController[] { home, first, second }.Select(c => c.ViewObject!.Get<Canvas>()!.Order));
        var waiting = _game.Host.Delay(1000, first.CancellationToken);

        _game.Wireframe.PresentRootViewController(SceneContext.State.Gameplay, _recorder.CreatePage("battle"));
        _game.Run(0.1);

        // The old root goes first, then its popups from the top down, and only then does the new
        // root open. The popups report no "closes", as they are removed with their root and not
        // closed one by one.
        Assert.Equal("home goes, second goes, first goes, battle opens", _recorder.TakeEvents());
        Assert.All(new ViewController[] { home, first, second }, c => Assert.Null(c.ViewObject));
        Assert.True(waiting.IsCanceled);
    }

    [Fact]
    public void Element_is_notified_once_when_the_window_is_resized()
    {
        _game.EnterHome(TestAccount.CreateNew);
        var area = _game.Host.Create("Area", parent: _game.Wireframe.CurrentViewController!.ViewObject).Add<ViewUi>();
        area.Rectangle.Stretch();
        var changes = 0;
        // The count starts before the first run, so a notification from the initial layout would
        // add to the one from resizing and fail the test.
        area.DimensionChangeAction = () => changes++;
        _game.Run(0.1);
        _game.Host.Display.Resize(new System.Numerics.Vector2(900, 900));
        _game.Run(0.1);
        Assert.Equal(1, changes);
    }

    [Fact]
    public void Going_back_works_only_if_the_previous_screen_is_the_home_page()
    {
        _game.EnterHome(TestAccount.CreateNew);
        _game.Wireframe.PresentRootViewController(SceneContext.State.Gameplay, _recorder.CreatePage("battle"));
        _game.Wireframe.PresentLast();
        _game.Run(0.1);
        Assert.NotNull(_game.Wireframe.PageController);

        _game.Wireframe.PresentRootViewController(SceneContext.State.Gameplay, _recorder.CreatePage("battle"));
        _game.Wireframe.PresentRootViewController(SceneContext.State.Matchmaking, _recorder.CreatePage("search"));
        // The screen before the search is now a battle and not the home page, so this call must
        // not bring the home page back.
        _game.Wireframe.PresentLast();
        Assert.Null(_game.Wireframe.PageController);
    }

    [Fact]
    public void Popup_closes_after_its_animation_and_notifies_the_screen_below()
    {
        var (home, first, second) = (_recorder.CreatePage("home"), _recorder.CreatePopup("first"), _recorder.CreatePopup("second"));
        _game.Wireframe.PresentRootViewController(SceneContext.State.PageHolder, home);
        first.PresentOver(home);
        second.PresentOver(home);
        _game.Run(0.3);
        _recorder.TakeEvents();

        second.Close(() => _recorder.Events.Add("faded"));
        _game.Run(0.15);
        Assert.Equal("", _recorder.TakeEvents());
        // The popup is already closing. A second call must neither start the animation again nor
        // repeat an event: the popup still ends within 0.25 seconds of the first call, and "faded"
        // is reported once.
        second.Close();
        _game.Run(0.1);
        Assert.Equal("faded, second closes, first is back, second goes, second has closed", _recorder.TakeEvents());
        Assert.Null(second.ViewObject);

        // Closing a popup also closes the popups above it.
        var third = _recorder.CreatePopup("third");
        third.PresentOver(home);
        // The third popup lies above the first, although it was presented over home. It is removed
        // before the first one goes, but its own "closes" and "has closed" follow only after the
        // first has finished.
        first.CloseImmediate(destroy: true);
        _game.Run(0.3);
        Assert.Equal("third opens, first closes, home is back, third goes, first goes, first has closed, third closes, third has closed", _recorder.TakeEvents());
        Assert.Null(third.ViewObject);
    }

    [Fact]
    public void Popup_that_opens_while_another_one_closes_remains_open()
    {
        var (home, closing, opening) = (_recorder.CreatePage("home"), _recorder.CreatePopup("closing"), _recorder.CreatePopup("opening"));
        closing.PresentOver(home);
        _game.Run(0.3);

        closing.Close();
        _game.Run(0.1);
        // After 0.1 seconds the other popup is still closing, since the animation takes more than
        // 0.15. When it ends, it must not take the new popup along, although closing a popup
        // otherwise closes those above it.
        opening.PresentOver(home);
        _game.Run(0.3);

        Assert.Null(closing.ViewObject);
        Assert.Equal((opening, true), (home.TopMostViewController, opening.ViewObject!.Active));
    }

    [Fact]
    public void Destroying_a_popup_destroys_the_popups_above_it()
    {
        var (home, popup) = (_recorder.CreatePage("home"), _recorder.CreatePopup("popup"));
        var other = _game.BasicVcFactory.CreateGenericPopupViewController();
        _game.Wireframe.PresentRootViewController(SceneContext.State.PageHolder, home);
        popup.PresentOver(home);
        other.PresentOver(home);
        _game.Run(0.1);

        popup.CloseImmediate(destroy: true);
        _game.Run(0.1);

        Assert.Equal((null, null), (popup.ViewObject, other.ViewObject));
        Assert.Same(home, home.TopMostViewController);
    }

    [Fact]
    public void Reopened_popup_does_not_show_earlier_popups_above_it()
    {
        var (home, popup, other) = (_recorder.CreatePage("home"), _recorder.CreatePopup("popup"), _recorder.CreatePopup("other"));
        popup.PresentOver(home);
        other.PresentOver(home);
        // Dismissing the popup also removes the one above it. If the popup kept its link to that
        // one, the topmost screen after reopening would be "other" instead of "popup".
        home.DismissViewController(popup);

        popup.PresentOver(home);

        Assert.Same(popup, home.TopMostViewController);
    }

    [Fact]
    public void Popup_with_an_animator_closes_only_when_its_closing_animation_ends()
    {
        var (home, popup) = (_recorder.CreatePage("home"), _recorder.CreatePopup("popup", "LivelyPopup"));
        _game.Wireframe.PresentRootViewController(SceneContext.State.PageHolder, home);
        popup.PresentOver(home);
        _game.Run(0.1);
        popup.Close();
        // An ordinary popup is gone after 0.25 seconds, as an earlier test shows. This one must
        // still be open after 0.28, because its animator decides when closing ends, and be gone by
        // 0.38.
        _game.Run(0.28);
        Assert.Equal("home opens, popup opens", _recorder.TakeEvents());
        _game.Run(0.1);
        Assert.Equal("popup closes, home is back, popup goes, popup has closed", _recorder.TakeEvents());

        // A popup with an animator also closes if the popup below it closes first.
        var (lower, upper) = (_recorder.CreatePopup("lower"), _recorder.CreatePopup("upper", "LivelyPopup"));
        lower.PresentOver(home);
        upper.PresentOver(home);
        _game.Run(0.1);
        lower.CloseImmediate(destroy: true);
        _game.Run(0.5);
        // Only the end is compared, as the record also holds the opening of both popups and their
        // removal.
        Assert.EndsWith("lower has closed, upper closes, upper has closed", _recorder.TakeEvents());
        Assert.Null(upper.ViewObject);
    }

    [Fact]
    public void Opening_the_same_root_screen_again_keeps_the_existing_one()
    {
        var home = _recorder.CreatePage("home");
        _game.Wireframe.PresentRootViewController(SceneContext.State.PageHolder, home);
        var other = _recorder.CreatePage("other");
        ViewController? shown = null;

        // The state is already on top, so the callback receives the existing page, and no view is
        // made for the new one.
        _game.Wireframe.PresentRootViewController(SceneContext.State.PageHolder, other, page => shown = page);
        _game.Run(0.1);

        Assert.Same(home, shown);
        Assert.False(other.ViewObject.Exists());
        Assert.Equal(1, _game.Wireframe.Context.StatesCount);
        Assert.Equal("home opens", _recorder.TakeEvents());
    }

    [Fact]
    public void Pending_requests_still_block_input_on_the_next_root_screen()
    {
        _game.Wireframe.PresentRootViewController(SceneContext.State.PageHolder, _recorder.CreatePage("home"));
        _game.Wireframe.PresentRequesting("Buying");
        _game.Run(0.3);
        Assert.True(Blocked());

        var battle = _recorder.CreatePage("battle");
        _game.Wireframe.PresentRootViewController(SceneContext.State.Gameplay, battle);
        _game.Wireframe.PresentRequesting("Loading");
        _game.Run(0.3);
        Assert.True(Blocked());

        // Two requests were announced, one on each root screen, so two dismissals belong to them.
        _game.Wireframe.DismissRequesting();
        _game.Wireframe.DismissRequesting();
        _game.Run(0.3);
        Assert.False(Blocked());

        // The recorder's pages contain nothing that can be hit, so a hit in the centre of the
        // window means that input is blocked.
        bool Blocked() => _game.Host.Interface.HitTest(_game.Host.Display.Size / 2) != null;
    }

    [Fact]
    public void Popup_opened_during_a_request_stays_open_when_the_request_ends()
    {
        _game.EnterHome(TestAccount.CreateRich);
        _game.Wireframe.PresentRequesting();
        var levelUp = _game.Wireframe.ViewControllerFactory.CreateLevelUpViewController(8, 7);
        levelUp.PresentOver(_game.Wireframe.CurrentViewController!);
        _game.Run(0.5);

        _game.Wireframe.PresentRequesting();
        _game.Run(0.5);
        // The second request begins while the popup is open, so its block must lie above the
        // popup, and the popup must be reachable again afterwards.
        Assert.NotNull(Touched().GetAbove<RequestBlockView>());
        _game.Wireframe.DismissRequesting();
        // The level-up popup counts up before it can be closed.
        _game.Run(5);
        Assert.Same(levelUp.ViewObject, Touched().GetAbove<LevelUpView>()?.Object);
        _game.Host.Interface.PressKey("Enter");
        _game.Run(1);

        Assert.Null(levelUp.ViewObject);
        _game.Tap("BATTLE");

        SceneObject Touched() => _game.Host.Interface.HitTest(_game.Host.Display.Size / 2)!.Object;
    }

    [Fact]
    public void Connection_error_is_not_shown_twice_at_the_same_time()
    {
        var tries = 0;
        _game.Wireframe.PresentRootViewController(SceneContext.State.PageHolder, _recorder.CreatePage("home"));
        // The amounts tell which callbacks ran: 1 stands for the first alone, 100 for the second
        // alone and 101 for both. The second tap below must not add another 1.
        _game.Wireframe.PresentConnectionError(() => tries++);
        _game.Wireframe.PresentConnectionError(() => tries += 100);
        _game.Run(0.6);
        _game.Tap("Try again");
        _game.Tap("Try again");
        _game.Run(0.3);
        Assert.Equal(1, tries);

        // This popup disappears with the screen below it.
        _game.Wireframe.PresentConnectionError(() => tries++);
        _game.Wireframe.PresentRootViewController(SceneContext.State.Gameplay, _recorder.CreatePage("battle"));
        // The error shown on the home screen vanished with it, so it must not count as still open.
        // If it did, this error would be suppressed and tries would stay at 1.
        _game.Wireframe.PresentConnectionError(() => tries++);
        _game.Run(0.6);
        _game.Tap("Try again");
        _game.Run(0.3);
        Assert.Equal(2, tries);
    }

    [Fact]
    public void Screen_opens_only_after_loading_successfully()
    {
        var readProgress = () => _game.Wireframe.CurrentViewController!.ViewObject!.Find("Percentage")?.Get<Text>()!.Content;
        var (quick, slow, failed) = (new TaskCompletionSource(), new TaskCompletionSource(), 0);

        quick.SetResult();
        // The task is already complete, yet the progress screen appears first. The run of 0.01
        // seconds is short enough to see it before the page opens.
        Load(SceneContext.State.Gameplay, quick);
        _game.Run(0.01);
        Assert.Equal("50%", readProgress());
        _game.Run(0.5);
        Assert.Equal("Gameplay opens", _recorder.TakeEvents());

        Load(SceneContext.State.PageHolder, slow);
        _game.Run(2);
        Assert.Equal(("50%", ""), (readProgress(), _recorder.TakeEvents()));
        // A failed load calls the last callback once, creates no page and returns to the state
        // that was on top before.
        slow.SetException(new IOException("The connection is lost."));
        _game.Run(0.1);
        Assert.Equal((1, "", SceneContext.State.Gameplay), (failed, _recorder.TakeEvents(), _game.Wireframe.Context.Top));

        void Load(SceneContext.State state, TaskCompletionSource loading) =>
            _game.Wireframe.PresentWhenLoaded(state, loading.Task, () => _recorder.CreatePage($"{state}"), null, () => failed++);
    }

    [Fact]
    public void Player_returns_home_with_a_message_if_a_battle_fails_to_load()
    {
        _game.EnterHome(TestAccount.CreateNew);
        // The created object implements IGameplay and derives from BrokenBattle, which allows the
        // cast below. BrokenBattle must therefore not be sealed and needs a constructor without
        // parameters.
        var battle = DispatchProxy.Create<IGameplay, BrokenBattle>();

        _game.Wireframe.PresentGameplay(battle);
        _game.Run(1);

        Assert.NotNull(_game.Wireframe.PageController);
        Assert.NotNull(_game.Find("Failed to connect to opponent."));
        // A battle is stopped and unloaded even if loading has failed. The whole list is compared,
        // so one more call on the battle would fail the test.
        Assert.Equal(["Load", "Stop", "Unload"], ((BrokenBattle)battle).Calls);
    }

    [Fact]
    public void Root_screen_is_notified_when_the_window_loses_focus_or_pauses()
    {
        _game.Wireframe.PresentRootViewController(SceneContext.State.PageHolder, _recorder.CreatePage("home"));
        _game.Host.Application.SetFocused(false);
        _game.Host.Application.SetPaused(true);

        // No frame runs after the two changes, so the page must hear of them at once.
        Assert.Equal("home opens, home focus False, home pause True", _recorder.TakeEvents());
    }

    public void Dispose() => _game.Dispose();

    /// <summary>A battle that fails to load.</summary>
    public class BrokenBattle : DispatchProxy
    {
        public List<string> Calls { get; } = [];

        /// <summary>
        /// Receives the calls made through IGameplay and records them before it can throw, so the
        /// failed Load is listed too. The exception leaves the call itself and not a returned task.
        /// </summary>
        protected override object? Invoke(MethodInfo? method, object?[]? args)
        {
            Calls.Add(method!.Name);
            return method.Name == "Load" ? throw new IOException("There is no such map.") : null;
        }
    }
}
