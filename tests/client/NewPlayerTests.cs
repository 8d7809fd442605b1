using Engine.Interface;
using Engine.Tests;
using Qel.Modules;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Views.Tutorial;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Protos;

namespace Taloran.Client.Tests;

/// <summary>Plays a new player's first evening with the whole game and its servers, starting with an empty data folder.</summary>
public sealed class NewPlayerTests : IClassFixture<StudioFixture>, IDisposable, IAnalyticsLogger
{
    private readonly StudioFixture _studio;
    private readonly string _folder = Directory.CreateTempSubdirectory("taloran").FullName;
    private readonly List<string> _steps = [];
    private readonly RealServers _servers = new(7);
    private TestProgram _game = null!;
    private int _pictures;

    public NewPlayerTests(StudioFixture studio) => _studio = studio;

    [Fact]
    public void Hints_lead_a_new_player_all_the_way_to_the_store()
    {
        Start();
        FollowHints(() => Reached(nameof(TutorialSecondMatchStoryStep.BuildFirstCollector)), within: 240);

        // The player closes the game in the middle of a battle and starts it again.
        _game.Dispose();
        Start();
        FollowHints(() => _game.Find("(2 battles remaining)") != null, within: 5);
        FollowHints(() => Reached(TutorialStep.InputName), within: 600);

        FollowHints(() => _game.Find("YOUR NAME") is { } title && CanvasGroup.AllowsInput(title), within: 30);
        EnterName();
        FollowHints(() => Reached(TutorialStep.FirstBattle), within: 60);
        FollowHints(() => _game.FindAll<CastleEntity>().Count >= 4, within: 60);
        Win();
        FollowHints(() => _game.Find("STORE") != null, within: 60);
        EnterStore();
        _studio.SaveScreenshot(_game.Host, "Newcomer_store");
    }

    [Fact]
    public void Tutorial_can_be_finished_despite_lost_requests_and_restarts()
    {
        // On each route, first a request is lost and then a response. The game is closed a few seconds after each loss.
        var losses = new[] { Routes.UnlockChest.Name, Routes.OpenChest.Name, Routes.UpgradeCard.Name, Routes.EndOfflineMatch.Name, Routes.Authenticate.Name }
            .ToDictionary(static route => route, static _ => Loss.None);
        for (var (open, starts) = (false, 1); !open; starts++, _game.Dispose())
        {
            _servers.AreUnreachable = starts == 2;
            Start();
            for (var tutorial = new TutorialCache(); !tutorial.TutorialOfflineDone;)
                tutorial.Skip();
            if (_servers.AreUnreachable)
            {
                _game.Run(5);
                _servers.AreUnreachable = false;
                _game.Tap("Try again");
            }
            _game.Run(0.1);
            double? lostAt = null;
            _servers.Connection.ChooseLoss = route =>
            {
                if (lostAt != null)
                    return Loss.Request;
                if (!losses.TryGetValue(route, out var last) || last == Loss.Response)
                    return Loss.None;
                lostAt = _game.Host.Time;
                return losses[route] = last + 1;
            };
            new HintFollower(_game).FollowUntil(() => Play() || _game.Host.Time > lostAt + 5, within: 120);
            open = lostAt == null;
            if (open)
                EnterStore();
        }

        bool Play()
        {
            if (_game.Find("YOUR NAME") != null)
                EnterName();
            Win();
            return new TutorialCache().TutorialDone && _game.Find("STORE") != null;
        }
    }

    public void Dispose()
    {
        _game.Dispose();
        _servers.Dispose();
        Directory.Delete(_folder, recursive: true);
    }

    void IAnalyticsLogger.LogEvent(string eventId, IReadOnlyDictionary<string, string> parameters, bool oneTime)
    {
        if (eventId is "StartTutorialStep" or "StartTutorialStoryStep")
            _steps.Add(parameters.GetValueOrDefault("StoryStep") ?? parameters["Step"]);
    }

    private void Start()
    {
        _game = new TestProgram(_servers, Path.Combine(_folder, "player"));
        Qel.Modules.Analytics.AddLogger(this);
    }

    private void EnterName()
    {
        _game.FindAll<TextInput>().Single().Content = "Rowan";
        _game.Tap("OK");
    }

    /// <summary>Destroys the enemy's castle if a battle is running.</summary>
    private void Win()
    {
        foreach (var castle in _game.FindAll<CastleEntity>().Where(static castle => castle.Team == Team.Visitor))
            castle.Die();
    }

    private void EnterStore()
    {
        _game.Run(1);
        _game.Tap("STORE");
        _game.Run(1);
        Assert.NotNull(_game.Find("DAILY DEALS"));
        Assert.Empty(_game.Errors);
    }

    private bool Reached(object step) => _steps.Contains($"{step}");

    /// <summary>Follows the hints and saves a screenshot of each.</summary>
    private void FollowHints(Func<bool> condition, double within)
    {
        var follower = new HintFollower(_game);
        follower.Acting += () =>
            _studio.SaveScreenshot(_game.Host, $"Newcomer_{++_pictures:00}_{_steps.LastOrDefault()} {_game.Find("Connection Error") != null}");
        follower.FollowUntil(condition, within);
    }
}
