using System.Numerics;
using Engine.Interface;
using Engine.Scenes;
using Microsoft.Extensions.Time.Testing;
using Qel.Modules;
using Quenda;
using Taloran.Backend;
using Taloran.Client.App;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Client;
using Taloran.Client.Views.Cards;
using Taloran.Client.Views.Core;
using Taloran.Client.Views.Store;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Tests;

/// <summary>Somebody taps on whatever there is, as fast as he can, while requests fail now and then.</summary>
public sealed class TapTests : IDisposable
{
    private const double Frame = 1 / 20.0;
    private const double Minutes = 10;
    private const double LeavingTime = 90;

    private static readonly string[] Pages = ["HOME", "ARMY", "STORE"];

    private readonly string _folder = Directory.CreateTempSubdirectory("taloran").FullName;
    private readonly Random _random = new(5);
    private readonly FakeTimeProvider _serverClock = new(new DateTimeOffset(2026, 5, 1, 12, 0, 0, TimeSpan.Zero));
    private readonly BackendServer _server;
    private readonly GameServers _servers;
    private readonly Window _window;
    private readonly AppDelegate _app;
    private FaultyLine _line = null!;

    public TapTests()
    {
        var settings = new BackendSettings { Folder = _folder, Port = 0, WebPort = 0, Open = false, Development = true };
        _server = BackendServer.Start(settings, new GameData(TestGame.Library), _serverClock, new Random(7)).GetAwaiter().GetResult();
        var certificate = Path.Combine(_folder, "ca_root.crt");
        _servers = new GameServers(new ServerSettings(new ServerAddress("localhost", _server.Port, _server.WebPort), _folder, certificate));
        _window = new Window(_servers);
        ModuleStartUp.Register(_window.Host);
        new TutorialCache().Finish();
        _app = new AppDelegate(TestGame.Library, () => new MetagameClient(_servers.Find, _line = new FaultyLine(new QuendaClient(certificate), _random)));
        _window.Host.StartUp.Run(() => _window.Host.Build("Application", root => root.Add(_app)));
    }

    [Fact]
    public void Nothing_breaks_however_fast_somebody_taps()
    {
        PassUntil(() => Find("BATTLE") != null, 60);
        _line.FaultChance = 0.05;
        var end = _window.Now.AddMinutes(Minutes);
        while (_window.Now < end)
            TapSomewhere();
        _line.FaultChance = 0;
        GoHome();
        var before = ReadAccount();
        _line.Disconnect();
        Pass(3);
        PassUntil(() => Find("BATTLE") != null, 60);
        GoHome();

        Assert.Empty(_window.Errors);
        Assert.Equal(before, ReadAccount());
    }

    public void Dispose()
    {
        _window.Dispose();
        _servers.Dispose();
        _server.DisposeAsync().AsTask().GetAwaiter().GetResult();
        Directory.Delete(_folder, true);
    }

    /// <summary>What the player sees of his account when everything is counted. What he paid for may be waiting for him in the store.</summary>
    private string ReadAccount()
    {
        Open<StoreView>("STORE");
        var army = new List<Text>();
        Open<DeckBuildingView>("ARMY").Object.CollectBelow(army);
        return string.Join(", ", new[] { "CoinWallet", "GemWallet", "Experience" }.Select(Read).Concat(army.Where(static text => text.Object.Name is "Level" or "Amount").Select(static text => text.Content)));
    }

    /// <summary>Turns to a page, whatever comes up on the way.</summary>
    private T Open<T>(string tab) where T : View
    {
        for (var tries = 0; tries < 10; tries++)
        {
            GoHome();
            Tap(Find(tab)!);
            Pass(5);
            if (_window.FindAll<T>() is [var page])
                return page;
        }
        throw new InvalidOperationException($"Nothing leads to {tab}: {Describe()}.");
    }

    private string Read(string place) => Find(place)!.GetBelow<Text>()!.Content;

    private SceneObject? Find(string what) => _window.Find(what);

    private void TapSomewhere()
    {
        Tap(_random.NextDouble() switch
        {
            < 0.1 => _window.Host.Display.Size * new Vector2(_random.NextSingle(), _random.NextSingle()),
            < 0.2 when Find(Pages[_random.Next(Pages.Length)]) is { } tab => tab.Rectangle!.Bounds.Centre,
            _ => FindTarget(),
        });
    }

    /// <summary>The middle of something that answers to taps, if there is such a thing.</summary>
    private Vector2 FindTarget()
    {
        var places = _window.FindAll<IClickHandler>().Select(static handler => ((Component)handler).Object).ToArray();
        _random.Shuffle(places);
        return places.FirstOrDefault(IsFree)?.Rectangle!.Bounds.Centre ?? default;
    }

    private bool IsFree(SceneObject place)
    {
        for (var hit = _window.Host.Interface.HitTest(place.Rectangle!.Bounds.Centre)?.Object; hit != null; hit = hit.Parent)
        {
            if (hit == place)
                return true;
        }
        return false;
    }

    private void Tap(SceneObject target) => Tap(target.Rectangle!.Bounds.Centre);

    private void Tap(Vector2 place)
    {
        _window.Send(PointerAction.Press, place);
        PassFrame();
        _window.Send(PointerAction.Release, place);
        PassFrame();
    }

    /// <summary>Closes whatever there is until the home page can be used.</summary>
    private void GoHome()
    {
        var end = _window.Now.AddSeconds(LeavingTime);
        while (Find("Battle") is not { } battle || !IsFree(battle))
        {
            Assert.True(_window.Now < end, $"There is no way out of {Describe()}.");
            foreach (var way in new[] { "Close", "CANCEL", "ACCEPT", "Try again", "Cancel", "OK", "TapLine", "HOME" })
            {
                if (Find(way) is { } place)
                    Tap(place);
            }
            Pass(0.5);
        }
    }

    private string Describe() => string.Join(", ", _window.FindAll<View>().Select(static view => view.GetType().Name).Concat(_window.FindAll<Text>().Select(static text => text.Content)).Concat(_window.Errors.Select(static error => error.ToString())));

    private void PassUntil(Func<bool> condition, double within)
    {
        for (var end = _window.Now.AddSeconds(within); !condition(); PassFrame())
            Assert.True(_window.Now < end, $"It did not happen: {Describe()}.");
    }

    private void Pass(double seconds)
    {
        for (var end = _window.Now.AddSeconds(seconds); _window.Now < end;)
            PassFrame();
    }

    private void PassFrame()
    {
        Advance(Frame);
        // Servers need real time, in which the game's hardly passes.
        for (var i = 0; i < 200 && _line.Waiting > 0; i++)
        {
            Thread.Sleep(0);
            Advance(0.0005);
        }
        if (_window.FindAll<LoadingView>().Count > 0)
            Thread.Sleep(1);
        // The shell is what is tested: nobody wants to see this battle.
        if (_app.Wireframe?.Context.Top == SceneContext.State.Gameplay)
            _app.Wireframe.PresentPageHolder();
    }

    private void Advance(double seconds)
    {
        _serverClock.SetUtcNow(new DateTimeOffset(_window.Now, TimeSpan.Zero).AddSeconds(seconds));
        _window.Host.Advance(seconds);
    }

    private sealed class Window(GameServers servers) : TestWindow(servers);
}
