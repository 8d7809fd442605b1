using System.Numerics;
using Engine.Tests;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Simulation;

namespace Taloran.Sample.Tests;

public sealed class MenuTests(StudioFixture studio) : IClassFixture<StudioFixture>
{
    [Fact]
    public void Build_menus_surround_their_terrain_inside_the_window_and_leave_those_beside_it_free()
    {
        using var game = new TestSandbox();
        game.Begin();
        foreach (var window in new Vector2[] { new(540, 960), new(1280, 720), new(400, 960) })
        {
            foreach (var node in new[] { "n1", "n2", "n3", "n1" })
            {
                // One menu after the other, without closing any.
                game.Tap(game.Terrain(node));
                game.Run(0.6);
                Assert.Equal(node, game.Menu?.Terrain.Entity.NodeId);
            }
            game.Host.Display.Resize(window);
            game.Run(0.1);

            Assert.All(game.Menu!.Cards, card => Assert.Equal(card.Rectangle.Bounds, card.Rectangle.Bounds.Intersect(new(Vector2.Zero, window))));
            Assert.InRange(Vector3.Distance(game.Menu.Object.Position, new(game.PlaceOf(game.Menu.Terrain.Object.Position), 0)), 0, 50 * game.Host.Display.Scale);
            game.TakeScreenPictures(studio, "menu");
            game.Tap(game.Terrain("n1"));
            game.Run(0.6);
        }
        Assert.Empty(game.Errors);
    }

    [Fact]
    public void Fingers_find_a_card_in_the_same_direction_on_every_terrain()
    {
        using var game = TestSandbox.Alone(swordsmen: 1);
        foreach (var window in new Vector2[] { new(720, 1280), new(1280, 720), new(400, 960) })
        {
            game.Host.Display.Resize(window);
            game.Run(0.1);
            foreach (var node in new[] { "n1", "n2", "n3" })
            {
                game.Tap(game.Terrain(node));
                game.Run(0.6);
                var directions = game.Menu!.Cards.Select(card => Vector2.Normalize(card.Rectangle.Bounds.Centre - game.PlaceOf(game.Terrain(node).Position)));
                var usual = new Vector2[] { new(0, 1), new(0.87f, -0.5f), new(-0.87f, -0.5f) };
                Assert.All(directions.Zip(usual), static card => Assert.InRange(Vector2.Dot(card.First, card.Second), 0.6f, 1.01f));
            }
        }
    }

    [Fact]
    public void A_second_tap_closes_a_build_menu_only_when_it_has_been_seen()
    {
        using var game = TestSandbox.Alone(swordsmen: 1);
        game.Tap(game.Terrain("n2"));
        game.Run(0.3);
        game.Tap(game.Terrain("n2"));
        game.Run(0.6);
        Assert.NotNull(game.Menu);

        game.Tap(game.Terrain("n2"));
        game.Run(0.6);
        Assert.Null(game.Menu);
    }

    [Fact]
    public void What_cannot_be_improved_any_further_says_so()
    {
        using var game = TestSandbox.Alone(swordsmen: 1);
        game.Build(game.Terrain("n2"), "miningcamp");
        game.RunUntil(() => game.FindAll<CollectorEntity>().Exists(static camp => camp.Object.Scene.Name == "Presentation"), within: 20);
        game.Tap(game.Terrain("n2"));
        game.Run(0.8);
        Assert.Null(game.Find("MAX"));

        foreach (var camp in game.FindAll<CollectorEntity>())
            camp.Health = camp.MaxHealth;
        game.Run(0.5);

        Assert.NotNull(game.Find("MAX"));
        game.TakePictures(studio, "menu_highest");
    }

    [Fact]
    public void A_build_menu_closes_when_its_terrain_is_lost()
    {
        using var game = TestSandbox.Alone(swordsmen: 1);
        game.Tap(game.Terrain("n2"));
        game.Run(0.5);
        Assert.NotNull(game.Menu);

        SimulationWorld.Find()!.State.FindOne<TerrainEntity>(static terrain => terrain.NodeId == "n2")!.ControllingTeam = Team.Visitor;

        game.RunUntil(() => game.Menu == null, within: 1);
    }
}
