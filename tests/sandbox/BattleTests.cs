using System.Numerics;
using Engine.Interface;
using Engine.Tests;
using Taloran.Client.Game.Input;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Simulation;

namespace Taloran.Sample.Tests;

public sealed class BattleTests(StudioFixture studio) : IClassFixture<StudioFixture>
{
    [Fact]
    public void Player_can_win_a_sandbox_battle_and_return_to_the_set_up_screen()
    {
        using var game = new TestSandbox();
        game.Run(0.3);
        studio.SaveScreenshot(game.Host, "Battle_1_setup");
        game.Tap("PLAY");
        game.Run(0.6);
        studio.SaveScreenshot(game.Host, "Battle_2_introduction");
        game.Run(1.2);
        var commander = new Commander(game);
        var screenshots = 3;
        while (game.Find("CONTINUE") == null)
        {
            Assert.True(game.Host.Time < 200, "The battle does not end.");
            if (game.Host.Time > 15 * (screenshots - 2))
                studio.SaveScreenshot(game.Host, $"Battle_{screenshots++}");
            commander.Act();
        }
        game.Run(1.2);
        studio.SaveScreenshot(game.Host, $"Battle_{screenshots++}_results");
        Assert.NotNull(game.Find("VICTORY!"));
        Assert.True(game.Find("VICTORY!")!.Active);

        game.Tap("CONTINUE");
        game.Run(1);
        studio.SaveScreenshot(game.Host, $"Battle_{screenshots}_after");
        Assert.NotNull(game.Find("PLAY"));
        Assert.Empty(game.Errors);
    }

    [Fact]
    public void Tap_skips_the_introduction_of_a_battle()
    {
        using var game = new TestSandbox();
        game.Run(0.1);
        game.Tap("PLAY");
        game.RunUntil(() => game.Find("WAR TIME!") != null, within: 2);
        Assert.False(game.FindAll<InputController>().Count > 0);

        game.Tap(new Vector2(270, 480));

        Assert.Single(game.FindAll<InputController>());
        game.Tap(game.Terrain("n1"));
        game.Run(0.2);
        Assert.NotNull(game.BuildMenu);
        Assert.Empty(game.Errors);
    }

    [Fact]
    public void Battle_continues_while_the_window_is_minimised()
    {
        using var game = new TestSandbox();
        game.Run(0.1);
        game.Host.Application.SetPaused(true);
        game.Tap("PLAY");
        game.Run(10);
        var clock = SimulationWorld.Find()!.Clock;
        Assert.InRange(clock.Tick, 90, 100);
        game.Host.Application.SetPaused(false);
        game.Host.Application.SetPaused(true);
        game.Run(10);
        Assert.InRange(clock.Tick, 190, 200);
    }

    [Fact]
    public void Random_input_never_prevents_a_battle_from_ending()
    {
        var random = new Random(1);
        for (var battle = 1; battle <= 10; battle++)
        {
            using var game = new TestSandbox();
            game.StartBattle();
            game.SetDuration(60);
            PlayRandomly(game, random);
            Assert.True(game.Find("CONTINUE") != null, $"Battle {battle} has no results after {game.Host.Time} seconds.");

            game.Run(1.2);
            game.Tap("CONTINUE");
            game.Run(1);
            Assert.NotNull(game.Find("PLAY"));
            Assert.Empty(game.Errors);
        }
    }

    /// <summary>Taps and drags at random until the results appear or are long overdue.</summary>
    private static void PlayRandomly(TestSandbox game, Random random)
    {
        while (game.Find("CONTINUE") == null && game.Host.Time < 75)
        {
            var position = Choose();
            game.Send(PointerAction.Press, position);
            for (var moves = random.Next(-8, 8); moves > 0; moves--)
            {
                game.Run(0.05);
                game.Send(PointerAction.Move, position = Vector2.Lerp(position, Choose(), random.NextSingle()));
            }
            game.Run(random.NextDouble() * 0.2);
            game.Send(PointerAction.Release, position);
            game.Run(random.NextDouble() * 0.4);
        }

        // Chooses a position, mostly of something that reacts to input.
        Vector2 Choose() => random.Next(4) switch
        {
            0 => game.Host.Display.Size * new Vector2(random.NextSingle(), random.NextSingle()),
            1 => game.ToScreen(game.State.Get<IPositionable>().ElementAt(random.Next(game.State.Get<IPositionable>().Count())).Position),
            2 => game.ToScreen(game.State.Get<TerrainEntity>().ElementAt(random.Next(7)).Position),
            _ => game.FindAll<Button>().ElementAt(random.Next(game.FindAll<Button>().Count)).Rectangle.Bounds.Centre,
        };
    }
}
