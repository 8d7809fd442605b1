using Engine.Interface;
using Engine.Tests;
using Microsoft.Extensions.Time.Testing;
using Qel.Modules;
using Taloran.Backend;
using Taloran.Client.App;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Views.Tutorial;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;

namespace Taloran.Client.Tests;

/// <summary>The first evening of a new player, from an empty folder on, with the whole game and its servers.</summary>
[Collection("Pictures")]
public sealed class NewPlayerTests : IDisposable, IAnalyticsLogger
{
    private readonly StudioFixture _studio;
    private readonly string _folder = Directory.CreateTempSubdirectory("taloran").FullName;
    private readonly FakeTimeProvider _serverTime = new(new DateTimeOffset(2026, 5, 1, 12, 0, 0, TimeSpan.Zero));
    private readonly List<string> _steps = [];
    private readonly BackendServer _backend;
    private readonly GameServers _servers;
    private TestProgram _game = null!;
    private int _pictures;

    public NewPlayerTests(StudioFixture studio)
    {
        _studio = studio;
        var settings = new BackendSettings { Folder = _folder, Port = 0, WebPort = 0, Open = false };
        _backend = BackendServer.Start(settings, new GameData(TestGame.Library), _serverTime, new Random(7)).GetAwaiter().GetResult();
        _servers = new GameServers(new ServerSettings(new ServerAddress("localhost", _backend.Port, _backend.WebPort), _folder, Path.Combine(_folder, "ca_root.crt")));
    }

    [Fact]
    public void Whoever_does_what_he_is_told_comes_all_the_way_to_the_store()
    {
        Start();
        Follow(() => Reached(nameof(TutorialSecondMatchStoryStep.BuildFirstCollector)), within: 240);

        // He closes the game in the middle of a battle and comes back the next day.
        _game.Dispose();
        Start();
        Follow(() => _game.Find("(2 battles remaining)") != null, within: 5);
        Follow(() => Reached(TutorialStep.InputName), within: 600);

        _game.Online = true;
        Follow(() => _game.Find("YOUR NAME") != null, within: 30);
        _game.FindAll<TextInput>().Single().Content = "Rowan";
        _game.Tap("OK");
        Follow(() => Reached(TutorialStep.FirstBattle), within: 60);
        Follow(() => _game.FindAll<CastleEntity>().Count >= 4, within: 60);
        foreach (var castle in _game.FindAll<CastleEntity>().Where(static castle => castle.Team == Team.Visitor))
            castle.Die();
        Follow(() => _game.Find("STORE") != null, within: 60);
        _game.Run(1);
        _game.Tap("STORE");
        _game.Run(1);

        _studio.Keep(_game.Host, "Newcomer_store");
        Assert.NotNull(_game.Find("DAILY DEALS"));
        Assert.Empty(_game.Errors);
    }

    public void Dispose()
    {
        _game.Dispose();
        _servers.Dispose();
        _backend.DisposeAsync().AsTask().GetAwaiter().GetResult();
        Directory.Delete(_folder, recursive: true);
    }

    void IAnalyticsLogger.LogEvent(string eventId, IReadOnlyDictionary<string, string> parameters, bool oneTime)
    {
        if (eventId is "StartTutorialStep" or "StartTutorialStoryStep")
            _steps.Add(parameters.GetValueOrDefault("StoryStep") ?? parameters["Step"]);
    }

    private void Start()
    {
        _game = new TestProgram(_servers, _serverTime, Path.Combine(_folder, "player"));
        Qel.Modules.Analytics.AddLogger(this);
    }

    private bool Reached(object step) => _steps.Contains($"{step}");

    /// <summary>Does what the hints say, and keeps a picture of each.</summary>
    private void Follow(Func<bool> condition, double within)
    {
        var pupil = new Pupil(_game);
        pupil.Acting += () => _studio.Keep(_game.Host, $"Newcomer_{++_pictures:00}_{_steps[^1]}");
        pupil.FollowUntil(condition, within);
    }
}
