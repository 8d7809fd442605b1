/*
 * Plays the tutorial's battles on a TestGame and checks that hints, messages and cards cope with
 * unexpected input. StartLesson brings a new account to a step and starts its battle; a
 * HintFollower then plays along until the situation under test is reached, and the test takes over
 * with its own taps. Time passes only when a test or helper advances the game, so every time limit
 * is in simulated seconds.
 */
using System.Numerics;
using Engine.Graphics;
using Engine.Interface;
using Taloran.Client.Game.Input;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Views.Gameplay;
using Taloran.Client.Views.Tutorial;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;

namespace Taloran.Client.Tests;

/// <summary>Tests the tutorial's battles with players who do not always do what the hints expect.</summary>
public sealed class TutorialTests : IDisposable
{
    /// <summary>
    /// The test framework creates an instance of this class for each case, so no battle inherits
    /// the state of another.
    /// </summary>
    private readonly TestGame _game = new();

    [Theory]
    [InlineData(TutorialStep.FirstMatch, 1)]
    [InlineData(TutorialStep.FirstMatch, 2)]
    [InlineData(TutorialStep.SecondMatch, 3)]
    [InlineData(TutorialStep.SecondMatch, 4)]
    [InlineData(TutorialStep.ThirdMatch, 5)]
    [InlineData(TutorialStep.ThirdMatch, 6)]
    public void Tutorial_battles_can_be_won_even_if_some_hints_are_ignored(TutorialStep step, int seed)
    {
        var tutorial = StartLesson(step);
        var random = new Random(seed);

        // The condition does more than check: each time it is evaluated in a disturbed period, it
        // also performs one random action. At 50 seconds the remainder is 10, so the player
        // interferes; at 60 seconds it is 20, so only the hints are followed. The seed fixes the
        // sequence of random choices.
        new HintFollower(_game).FollowUntil(
            () =>
            {
                // For 15 of every 40 seconds, the player also acts at random.
                if (_game.Host.Time % 40 < 15)
                    ActAtRandom(random);
                return tutorial.HasCompletedStep(step);
            },
            within: 900);

        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void Tapping_on_a_tutorial_message_shows_the_next_one()
    {
        StartLesson(TutorialStep.FirstMatch);
        foreach (var text in new[]
        {
            "Welcome to Bramble Taloran!\nAre you ready to become a master strategist?",
            "Our goal is to destroy the enemy castle!",
            "Your territories are marked with a blue flag.",
        })
        {
            _game.RunUntil(() => _game.Find(text) != null, within: 1.5);
            _game.Tap(text);
        }
    }

    [Fact]
    public void Tutorial_messages_appear_beside_the_battlefield_in_wide_windows()
    {
        const string goal = "Our goal is to destroy the enemy castle!";
        StartLesson(TutorialStep.FirstMatch);
        new HintFollower(_game).FollowUntil(() => _game.Find(goal) != null, within: 20);
        _game.Host.Display.Resize(new(1280, 720));
        _game.Run(0.1);

        var castle = _game.FindAll<CastleEntity>().First(static castle => castle.Team == Team.Home);
        // The message's right edge must lie between the left edge of the window and the home
        // castle's position on the screen. The world position goes through the camera because the
        // two can only be compared in screen coordinates.
        Assert.InRange(_game.Find(goal)!.Rectangle!.Bounds.Max.X, 0, _game.Host.FindByTag("MainCamera")!.Get<Camera>()!.ToScreen(castle.Position).X);
    }

    [Fact]
    public void Tapping_on_a_locked_card_in_the_tutorial_reveals_the_tier_upgrade()
    {
        StartLesson(TutorialStep.ThirdMatch);
        new HintFollower(_game).FollowUntil(() => _game.FindAll<TerrainMandala>().Count > 0, within: 60);
        var tier = _game.FindAll<GameplayView>().Single().TierUpgrade;
        // Checking this first proves that the tap below, and not an earlier hint, reveals the
        // upgrade.
        Assert.False(tier.Active);

        _game.Tap(_game.FindAll<TerrainMandalaCard>().Find(static card => card.CardData.Key == "catapult")!.Rectangle.Bounds.Centre);
        _game.Run(0.2);

        Assert.True(tier.Active);
    }

    [Fact]
    public void Tutorial_does_not_ask_for_troops_the_player_already_has()
    {
        StartLesson(TutorialStep.ThirdMatch);
        new HintFollower(_game).FollowUntil(() => _game.FindAll<TerrainMandala>().Count > 0, within: 60);
        var orders = new List<BuildingData>();
        // Subscribing before the tap puts the player's own order in the list too.
        _game.FindAll<GameplayView>().Single().Controller.OnBuildRequested += (_, building) => orders.Add(building);
        _game.Tap(_game.FindAll<TerrainMandalaCard>().Find(static card => card.CardData.Data is BarrackData)!.Rectangle.Bounds.Centre);

        new HintFollower(_game).FollowUntil(() => _game.Find("Now! Let's catch him off guard!") != null, within: 90);

        // The barrack comes from the tap above and the collector from following the hints. A
        // second request for troops would add another barrack and fail the comparison.
        Assert.Equal([typeof(BarrackData), typeof(CollectorData)], orders.Select(static order => order.GetType()));
    }

    [Fact]
    public void Tap_counts_even_if_a_tutorial_hint_appears_before_the_finger_lifts()
    {
        StartLesson(TutorialStep.FirstMatch);
        new HintFollower(_game).FollowUntil(() => _game.Find("We have enough gold to train military units!") != null, within: 120);
        // FindAll searches every scene, so the pattern narrows the result to free home terrain in
        // the presentation scene.
        var terrain = _game.FindAll<TerrainEntity>().First(static terrain =>
            terrain is { Object.Scene.Name: "Presentation", ControllingTeam: Team.Home } && !terrain.HasBuildings());
        _game.Tap(_game.Host.FindByTag("MainCamera")!.Get<Camera>()!.ToScreen(terrain.Position));
        _game.Run(1.5);
        Assert.Contains("train some warriors", Assert.Single(_game.FindAll<TutorialTip>()).Text);

        // The hint appears while the finger is on the card.
        var card = _game.FindAll<TerrainMandalaCard>().Find(static card => card.CardData.Data is BarrackData)!.Rectangle.Bounds.Centre;
        // Together with the wait above, about 4.9 seconds have passed since the terrain was tapped
        // when the finger goes down. Tap would lift it before any frame runs, so the press and
        // release are sent separately and the overlay must appear between them, within another 0.5
        // seconds.
        _game.Run(3.4);
        _game.Send(PointerAction.Press, card);
        _game.RunUntil(() => _game.FindAll<RelayOverlayPanel>().Count > 0, within: 0.5);
        _game.Send(PointerAction.Release, card);

        _game.RunUntil(() => _game.Find("Now drag your troops to attack the enemy!") != null, within: 15);
    }

    public void Dispose() => _game.Dispose();

    /// <summary>
    /// Returns the cache that the running game itself updates, so a test can poll it for progress.
    /// The battle has only just been requested when this returns, so callers wait for what they
    /// need.
    /// </summary>
    private TutorialCache StartLesson(TutorialStep step)
    {
        var tutorial = _game.EnterHome(TestAccount.CreateNew, step).Caches.TutorialCache;
        _game.Wireframe.PresentTutorialMainMenu();
        _game.Run(0.5);
        _game.Tap("BATTLE");
        return tutorial;
    }

    /// <summary>Taps or drags somewhere, resizes the window, or minimises it briefly.</summary>
    private void ActAtRandom(Random random)
    {
        // Of the eight equally likely values, 0 resizes, 1 pauses, 2 and 3 drag, and 4 to 7 tap,
        // so half of all actions are taps.
        switch (random.Next(8))
        {
            case 0:
                _game.Host.Display.Resize(new Vector2(random.Next(300, 1400), random.Next(500, 1000)));
                break;
            case 1:
                // No frame runs between the two calls, so only the handlers of the pause event
                // notice it.
                _game.Host.Application.SetPaused(true);
                _game.Host.Application.SetPaused(false);
                break;
            case < 4:
                _game.Drag(RandomPosition(), RandomPosition(), 0.3);
                break;
            default:
                _game.Tap(RandomPosition());
                break;
        }

        // Scaling by the current size keeps the positions inside the window after a random resize.
        Vector2 RandomPosition() => new Vector2(random.NextSingle(), random.NextSingle()) * _game.Host.Display.Size;
    }
}
