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
    public void A_new_root_takes_the_place_of_the_old_one_and_all_that_lay_on_it()
    {
        var (home, first, second) = (_recorder.CreatePage("home"), _recorder.CreatePopup("first"), _recorder.CreatePopup("second"));
        _game.Wireframe.PresentRootViewController(SceneContext.State.PageHolder, home);
        first.PresentOver(home);
        second.PresentOver(home);
        _game.Run(0.1);
        Assert.Equal("home opens, first opens, second opens", _recorder.TakeEvents());
        Assert.Equal([0, 2, 4], new ViewController[] { home, first, second }.Select(c => c.ViewObject!.Get<Canvas>()!.Order));
        var waiting = _game.Host.Delay(1000, first.CancellationToken);

        _game.Wireframe.PresentRootViewController(SceneContext.State.Gameplay, _recorder.CreatePage("battle"));
        _game.Run(0.1);

        Assert.Equal("home goes, second goes, first goes, battle opens", _recorder.TakeEvents());
        Assert.All(new ViewController[] { home, first, second }, c => Assert.Null(c.ViewObject));
        Assert.True(waiting.IsCanceled);
    }

    [Fact]
    public void The_way_back_leads_home_and_nowhere_else()
    {
        _game.EnterHome(TestAccount.CreateNew);
        var area = _game.Host.Create("Area", parent: _game.Wireframe.CurrentViewController!.ViewObject).Add<ViewUi>();
        area.Rectangle.Stretch();
        var changes = 0;
        area.DimensionChangeAction = () => changes++;
        _game.Run(0.1);
        _game.Host.Display.Resize(new System.Numerics.Vector2(900, 900));
        _game.Run(0.1);
        Assert.Equal(1, changes);

        _game.Wireframe.PresentRootViewController(SceneContext.State.Gameplay, _recorder.CreatePage("battle"));
        _game.Wireframe.PresentLast();
        _game.Run(0.1);
        Assert.NotNull(_game.Wireframe.PageController);

        _game.Wireframe.PresentRootViewController(SceneContext.State.Gameplay, _recorder.CreatePage("battle"));
        _game.Wireframe.PresentRootViewController(SceneContext.State.Matchmaking, _recorder.CreatePage("search"));
        _game.Wireframe.PresentLast();
        Assert.Null(_game.Wireframe.PageController);
    }

    [Fact]
    public void A_popup_closes_once_its_animation_is_over_and_hands_back_to_what_lies_below()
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
        second.Close();
        _game.Run(0.1);
        Assert.Equal("faded, second closes, first is back, second goes, second has closed", _recorder.TakeEvents());
        Assert.Null(second.ViewObject);

        // What lies on a popup goes with it and is not left behind.
        var third = _recorder.CreatePopup("third");
        third.PresentOver(home);
        first.CloseImmediate(destroy: true);
        _game.Run(0.3);
        Assert.Equal("third opens, first closes, home is back, third goes, first goes, first has closed, third closes, third has closed", _recorder.TakeEvents());
        Assert.Null(third.ViewObject);
    }

    [Fact]
    public void A_popup_that_closes_takes_nothing_along_that_comes_up_meanwhile()
    {
        var (home, popup, news) = (_recorder.CreatePage("home"), _recorder.CreatePopup("popup"), _recorder.CreatePopup("news"));
        popup.PresentOver(home);
        _game.Run(0.3);

        popup.Close();
        _game.Run(0.1);
        news.PresentOver(home);
        _game.Run(0.3);

        Assert.Null(popup.ViewObject);
        Assert.Equal((news, true), (home.TopMostViewController, news.ViewObject!.Active));
    }

    [Fact]
    public void Whoever_destroys_a_popup_destroys_all_that_lies_on_it()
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
    public void A_popup_that_is_shown_again_presents_nothing_that_lay_on_it_before()
    {
        var (home, popup, other) = (_recorder.CreatePage("home"), _recorder.CreatePopup("popup"), _recorder.CreatePopup("other"));
        popup.PresentOver(home);
        other.PresentOver(home);
        home.DismissViewController(popup);

        popup.PresentOver(home);

        Assert.Same(popup, home.TopMostViewController);
    }

    [Fact]
    public void A_popup_with_an_animator_closes_when_its_last_state_has_begun()
    {
        var (home, popup) = (_recorder.CreatePage("home"), _recorder.CreatePopup("popup", "LivelyPopup"));
        _game.Wireframe.PresentRootViewController(SceneContext.State.PageHolder, home);
        popup.PresentOver(home);
        _game.Run(0.1);
        popup.Close();
        _game.Run(0.28);
        Assert.Equal("home opens, popup opens", _recorder.TakeEvents());
        _game.Run(0.1);
        Assert.Equal("popup closes, home is back, popup goes, popup has closed", _recorder.TakeEvents());

        // Also when what lies below it goes first.
        var (lower, upper) = (_recorder.CreatePopup("lower"), _recorder.CreatePopup("upper", "LivelyPopup"));
        lower.PresentOver(home);
        upper.PresentOver(home);
        _game.Run(0.1);
        lower.CloseImmediate(destroy: true);
        _game.Run(0.5);
        Assert.EndsWith("lower has closed, upper closes, upper has closed", _recorder.TakeEvents());
        Assert.Null(upper.ViewObject);
    }

    [Fact]
    public void A_screen_of_the_kind_that_is_shown_already_is_thrown_away()
    {
        var home = _recorder.CreatePage("home");
        _game.Wireframe.PresentRootViewController(SceneContext.State.PageHolder, home);
        var other = _recorder.CreatePage("other");
        ViewController? shown = null;

        _game.Wireframe.PresentRootViewController(SceneContext.State.PageHolder, other, transaction => shown = transaction);
        _game.Run(0.1);

        Assert.Same(home, shown);
        Assert.False(other.ViewObject.Exists());
        Assert.Equal(1, _game.Wireframe.Context.StatesCount);
        Assert.Equal("home opens", _recorder.TakeEvents());
    }

    [Fact]
    public void Requests_block_the_screen_also_after_the_screen_below_them_has_gone()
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

        _game.Wireframe.DismissRequesting();
        _game.Wireframe.DismissRequesting();
        _game.Run(0.3);
        Assert.False(Blocked());

        bool Blocked() => _game.Host.Interface.HitTest(_game.Host.Display.Size / 2) != null;
    }

    [Fact]
    public void What_comes_up_during_a_request_stays_until_the_player_has_seen_it()
    {
        _game.EnterHome(TestAccount.CreateRich);
        _game.Wireframe.PresentRequesting();
        var news = _game.Wireframe.ViewControllerFactory.CreateLevelUpViewController(8, 7);
        news.PresentOver(_game.Wireframe.CurrentViewController!);
        _game.Run(0.5);

        _game.Wireframe.PresentRequesting();
        _game.Run(0.5);
        Assert.NotNull(Touched().GetAbove<RequestBlockView>());
        _game.Wireframe.DismissRequesting();
        // It counts before it can be closed.
        _game.Run(5);
        Assert.Same(news.ViewObject, Touched().GetAbove<LevelUpView>()?.Object);
        _game.Host.Interface.PressKey("Enter");
        _game.Run(1);

        Assert.Null(news.ViewObject);
        _game.Tap("BATTLE");

        SceneObject Touched() => _game.Host.Interface.HitTest(_game.Host.Display.Size / 2)!.Object;
    }

    [Fact]
    public void A_connection_error_is_told_once_and_again_after_the_next_failure()
    {
        var tries = 0;
        _game.Wireframe.PresentRootViewController(SceneContext.State.PageHolder, _recorder.CreatePage("home"));
        _game.Wireframe.PresentConnectionError(() => tries++);
        _game.Wireframe.PresentConnectionError(() => tries += 100);
        _game.Run(0.6);
        _game.Tap("Try again");
        _game.Tap("Try again");
        _game.Run(0.3);
        Assert.Equal(1, tries);

        // This one goes with the screen that it lies on.
        _game.Wireframe.PresentConnectionError(() => tries++);
        _game.Wireframe.PresentRootViewController(SceneContext.State.Gameplay, _recorder.CreatePage("battle"));
        _game.Wireframe.PresentConnectionError(() => tries++);
        _game.Run(0.6);
        _game.Tap("Try again");
        _game.Run(0.3);
        Assert.Equal(2, tries);
    }

    [Fact]
    public void A_battle_opens_when_it_is_loaded_and_a_failed_load_leads_elsewhere()
    {
        var bar = () => _game.Wireframe.CurrentViewController!.ViewObject!.Find("Percentage")?.Get<Text>()!.Content;
        var (quick, slow, failed) = (new TaskCompletionSource(), new TaskCompletionSource(), 0);

        quick.SetResult();
        Load(SceneContext.State.Gameplay, quick);
        _game.Run(0.01);
        Assert.Equal("50%", bar());
        _game.Run(0.5);
        Assert.Equal("Gameplay opens", _recorder.TakeEvents());

        Load(SceneContext.State.PageHolder, slow);
        _game.Run(2);
        Assert.Equal(("50%", ""), (bar(), _recorder.TakeEvents()));
        slow.SetException(new IOException("The line is dead."));
        _game.Run(0.1);
        Assert.Equal((1, "", SceneContext.State.Gameplay), (failed, _recorder.TakeEvents(), _game.Wireframe.Context.Top));

        void Load(SceneContext.State state, TaskCompletionSource loading) =>
            _game.Wireframe.PresentWhenLoaded(state, loading.Task, () => _recorder.CreatePage($"{state}"), null, () => failed++);
    }

    [Fact]
    public void Who_finds_no_battle_is_told_so_at_home()
    {
        _game.EnterHome(TestAccount.CreateNew);
        var battle = DispatchProxy.Create<IGameplay, BrokenBattle>();

        _game.Wireframe.PresentGameplay(battle);
        _game.Run(1);

        Assert.NotNull(_game.Wireframe.PageController);
        Assert.NotNull(_game.Find("Failed to connect to opponent."));
        Assert.Equal(["Load", "Stop", "Unload"], ((BrokenBattle)battle).Calls);
    }

    [Fact]
    public void The_root_hears_what_happens_to_the_window()
    {
        _game.Wireframe.PresentRootViewController(SceneContext.State.PageHolder, _recorder.CreatePage("home"));
        _game.Host.Application.SetFocused(false);
        _game.Host.Application.SetPaused(true);

        Assert.Equal("home opens, home focus False, home pause True", _recorder.TakeEvents());
    }

    public void Dispose() => _game.Dispose();

    /// <summary>A battle that cannot be loaded.</summary>
    public class BrokenBattle : DispatchProxy
    {
        public List<string> Calls { get; } = [];

        protected override object? Invoke(MethodInfo? method, object?[]? args)
        {
            Calls.Add(method!.Name);
            return method.Name == "Load" ? throw new IOException("There is no such map.") : null;
        }
    }
}
