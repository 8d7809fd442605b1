/*
 * Taps through the client for ten minutes of window time while requests fail at a chance of 5%,
 * then checks that the account's texts survive a disconnection and that neither errors nor
 * rejections were collected. Start creates the servers and the window, so it has to run before the
 * other helpers. Time passes only through AdvanceFrame, which moves servers and window together.
 * The seed feeds the taps, the servers and the connection faults, so a failing seed can be run
 * again.
 */
using System.Globalization;
using System.Numerics;
using System.Text.RegularExpressions;
using Engine.Interface;
using Engine.Scenes;
using Engine.Services;
using Qel.Modules;
using Taloran.Client.App;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Views.Cards;
using Taloran.Client.Views.Core;
using Taloran.Client.Views.Home;
using Taloran.Client.Views.Store;

namespace Taloran.Client.Tests;

/// <summary>
/// Monkey test: taps at random while some requests fail. The environment variable TALORAN_SEEDS sets the seeds, such as "7" or "1-200".
/// </summary>
public sealed partial class TapTests : IDisposable
{
    /// <summary>
    /// Seconds per frame, here 0.025. A tap takes two such frames, one for the press and one for
    /// the release.
    /// </summary>
    private const double Frame = 1 / 40.0;
    private const double Pause = 0.2;
    /// <summary>
    /// Measured on the window's clock, not in real time.
    /// </summary>
    private const double Minutes = 10;
    private const double TimeToGoHome = 90;
    private const int MaxLoggedTaps = 12;

    private static readonly string[] Pages = ["HOME", "ARMY", "STORE"];

    // Buttons that lead towards the home page.
    private static readonly string[] Exits = ["Yes", "Close", "CANCEL", "ACCEPT", "Try again", "Cancel", "OK", "Ok", "TapLine", "CONTINUE", "GiveUp", "HOME"];

    private readonly Queue<string> _taps = new();
    /// <summary>
    /// Log entries that contain "KAR-". They fail the test just as the window's own errors do.
    /// </summary>
    private readonly List<string> _rejections = [];
    private Random _random = null!;
    private RealServers _servers = null!;
    private Window _window = null!;

    public static TheoryData<int> Seeds
    {
        get
        {
            // A single number is both first and last element: "7" yields only seed 7, while
            // "1-200" yields 200 - 1 + 1 = 200 seeds starting at 1. The hyphen separates the
            // bounds, so a negative seed cannot be given.
            var range = (Environment.GetEnvironmentVariable("TALORAN_SEEDS") ?? "5").Split('-')
                .Select(static text => int.Parse(text, CultureInfo.InvariantCulture))
                .ToArray();
            return [.. Enumerable.Range(range[0], range[^1] - range[0] + 1)];
        }
    }

    [Theory]
    [MemberData(nameof(Seeds))]
    public void Rapid_random_taps_with_an_unreliable_connection_cause_no_errors(int seed)
    {
        Start(seed);
        // Faults start only after the first screen and the home page have been reached, so the
        // start itself runs on a reliable connection.
        AdvanceUntil(() => (Find("ACCEPT") ?? Find("BATTLE")) != null, 60);
        GoHome();
        _servers.Connection.FaultChance = 0.05;
        var end = _window.Now.AddMinutes(Minutes);
        while (_window.Now < end)
            TapSomewhere();
        // Faults end before the account is read, so that both readings come from a working
        // connection.
        _servers.Connection.FaultChance = 0;
        GoHome();
        var before = ReadAccount();
        _servers.Connection.Disconnect();
        // The home page could still be on the screen right after the disconnection, and the wait
        // below would then end at once.
        Advance(3);
        AdvanceUntil(() => Find("BATTLE") != null, 60);

        Assert.Equal(before, ReadAccount());
        Assert.True(_window.Errors.Count + _rejections.Count == 0, Describe());
    }

    public void Dispose()
    {
        _window.Dispose();
        _servers.Dispose();
    }

    private void Start(int seed)
    {
        _random = new Random(seed);
        _servers = new RealServers(seed);
        _window = new Window(_servers.CreateWebClient());
        // The servers must not reject anything that a screen offers.
        _window.Host.Log.Received += entry => _rejections.AddRange(entry.Text.Contains("KAR-", StringComparison.Ordinal) ? [entry.Text] : []);
        ModuleStartUp.Register(_window.Host);
        new TutorialCache().Finish();
        // A generator of its own keeps the draws for faults from shifting the sequence of taps. It
        // is created outside the lambda, so a further connection continues its sequence instead of
        // repeating it.
        var faultRandom = new Random(seed);
        var app = new AppDelegate(TestGame.Library, () => _servers.Connect(faultRandom));
        _window.Host.StartUp.Run(() => _window.Host.Build("Application", root => root.Add(app)));
    }

    /// <summary>Returns the texts of the store, the army and the home page, except for those that change over time.</summary>
    private string ReadAccount()
    {
        // The home page is read last, so the client ends up there. Texts whose centre lies outside
        // the window are left out.
        var texts = new List<string>();
        foreach (var page in new[] { typeof(StoreView), typeof(DeckBuildingView), typeof(MainMenuView) })
        {
            Open(page);
            texts.AddRange(_window.FindAll<Text>()
                .Where(text => text.Object.Name != "Message" && IsInWindow(text.Rectangle.Bounds.Centre))
                .Select(static text => $"{text.Object.Name}: {text.Content}")
                .Where(static text => !Time().IsMatch(text)));
        }
        return string.Join('\n', texts);
    }

    /// <summary>Opens a page, whatever appears on the way.</summary>
    private void Open(Type page)
    {
        for (var tries = 0; tries < 10; tries++)
        {
            GoHome();
            if (page != typeof(MainMenuView))
                Tap(Find(page == typeof(StoreView) ? "STORE" : "ARMY")!);
            Advance(5);
            // The type must match exactly, and no AnimatedView may be present, since it could
            // cover the page. Otherwise the next try starts again from the home page.
            if (_window.FindAll<View>() is var views && views.Exists(view => view.GetType() == page) && !views.Exists(static view => view is AnimatedView))
                return;
        }
        Assert.Fail($"Could not open {page.Name}. {Describe()}");
    }

    /// <summary>
    /// The upper bounds are exclusive: in a window 100 wide, x = 0 is inside and x = 100 is not.
    /// </summary>
    private bool IsInWindow(Vector2 position) =>
        position is { X: >= 0, Y: >= 0 } && position.X < _window.Host.Display.Size.X && position.Y < _window.Host.Display.Size.Y;

    /// <summary>
    /// Matches times such as "12 sec" or "3h". ReadAccount applies it to the name and the content
    /// together, so a digit in an object's name counts too.
    /// </summary>
    [GeneratedRegex("[0-9] ?(sec|[smhd])")]
    private static partial Regex Time();

    private SceneObject? Find(string textOrName) => _window.Find(textOrName);

    private void TapSomewhere()
    {
        // About 10% of taps go to any point, 10% to a page's tab, 5% to an exit and the rest to a
        // random target. A case without an object falls through: a draw of 0.15 whose tab is
        // missing also satisfies < 0.25, so it tries an exit and then FindTarget.
        Tap(_random.NextDouble() switch
        {
            < 0.1 => _window.Host.Display.Size * new Vector2(_random.NextSingle(), _random.NextSingle()),
            < 0.2 when Find(Pages[_random.Next(Pages.Length)]) is { } tab => tab.Rectangle!.Bounds.Centre,
            < 0.25 when Exits.Select(Find).FirstOrDefault(static exit => exit != null) is { } exit => exit.Rectangle!.Bounds.Centre,
            _ => FindTarget(),
        });
        if (_random.NextDouble() < 0.2)
            AdvanceFrame(Pause);
    }

    /// <summary>
    /// Returns the centre of a random object that reacts to taps, or a corner of the window if there is none.
    /// </summary>
    private Vector2 FindTarget()
    {
        // Shuffling first and taking the first free object gives each free one the same chance,
        // without a hit test for all of them.
        var targets = _window.FindAll<IClickHandler>().Select(static handler => ((Component)handler).Object).ToArray();
        _random.Shuffle(targets);
        return targets.FirstOrDefault(IsFree)?.Rectangle!.Bounds.Centre ?? default;
    }

    /// <summary>Whether a tap on the centre of an object hits it.</summary>
    private bool IsFree(SceneObject target)
    {
        var position = target.Rectangle!.Bounds.Centre;
        // The hit may be a child of the target, such as its label, so the search climbs the
        // parents. A centre outside the window hits nothing.
        for (var hit = IsInWindow(position) ? _window.Host.Interface.HitTest(position)?.Object : null; hit != null; hit = hit.Parent)
        {
            if (hit == target)
                return true;
        }
        return false;
    }

    private void Tap(SceneObject target) => Tap(target.Rectangle!.Bounds.Centre);

    private void Tap(Vector2 position)
    {
        // Noted before the press, because the tap may remove the object it hits.
        _taps.Enqueue($"{_window.Host.Time:0.00} {_window.Host.Interface.HitTest(position)?.Object.Name}");
        if (_taps.Count > MaxLoggedTaps)
            _taps.Dequeue();
        _window.Send(PointerAction.Press, position);
        AdvanceFrame();
        _window.Send(PointerAction.Release, position);
        AdvanceFrame();
    }

    /// <summary>Closes everything until the home page can be used.</summary>
    private void GoHome()
    {
        var end = _window.Now.AddSeconds(TimeToGoHome);
        // The button must also be hittable, as a popup can cover it while it still exists.
        while (Find("Battle") is not { } battle || !IsFree(battle))
        {
            Assert.True(_window.Now < end, $"Could not return to the home page. {Describe()}");
            foreach (var exit in Exits)
            {
                // Looked up anew for each exit, since the previous tap may have changed the
                // screen.
                if (Find(exit) is { } position)
                    Tap(position);
            }
            Advance(0.5);
        }
    }

    private string Describe()
    {
        var views = _window.FindAll<View>().Select(static view => view.GetType().Name);
        var texts = _window.FindAll<Text>().Select(static text => text.Content);
        return string.Join('\n',
        [
            $"Seen: {string.Join(", ", views.Concat(texts))}",
            "Last taps:", .. _taps,
            "Errors:", .. _rejections, .. _window.Errors.Select(static error => $"{error}").Distinct(),
        ]);
    }

    private void AdvanceUntil(Func<bool> condition, double within)
    {
        // The condition is checked before time moves, so one that already holds costs no frame.
        for (var end = _window.Now.AddSeconds(within); !condition(); AdvanceFrame(Pause))
            Assert.True(_window.Now < end, $"Timed out. {Describe()}");
    }

    private void Advance(double seconds)
    {
        for (var end = _window.Now.AddSeconds(seconds); _window.Now < end;)
            AdvanceFrame(0.1);
    }

    private void AdvanceFrame(double seconds = Frame) => _servers.Advance(_window, seconds);

    private sealed class Window(IWebClient web) : TestWindow(web);
}
