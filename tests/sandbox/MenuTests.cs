using System.Numerics;
using Engine.Tests;
using Taloran.Sample.Utils;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Simulation;

namespace Taloran.Sample.Tests;

public sealed class MenuTests(StudioFixture studio) : IClassFixture<StudioFixture>
{
    [Fact]
    public void Build_menu_keeps_its_shape_and_covers_no_terrain_at_any_window_size()
    {
        using var game = new TestSandbox();
        // On this map, the terrains n1 and n2 are close to each other.
        Preferences.Map = "mill_race";
        game.StartBattle();
        var shape = default(string);
        foreach (var window in new Vector2[] { new(540, 960), new(1280, 720), new(400, 960) })
        {
            game.Host.Display.Resize(window);
            game.Run(0.1);
            foreach (var node in new[] { "n1", "n2", "n3" })
            {
                game.Tap(game.Terrain(node));
                game.Run(0.8);
                Assert.Equal(node, game.BuildMenu?.Terrain.Entity.NodeId);

                var cards = game.BuildMenu!.Cards.Select(static card => card.Rectangle.Bounds).ToList();
                var offsets = cards.Select(card => (card.Centre - cards[0].Centre) / game.Host.Display.Scale);
                var layout = string.Join(' ', offsets.Select(static offset => $"{offset.X:0} {offset.Y:0}"));
                Assert.Equal(shape ??= layout, layout);
                Assert.All(cards, card => Assert.True(card.Min is { X: > -0.01f, Y: > -0.01f } && card.Max.X < window.X + 0.01f && card.Max.Y < window.Y));
                var castle = game.State.FindCastle(Team.Home)!;
                Vector3[] uncovered =
                [
                    castle.Object.Find("Bar")!.Position,
                    game.Terrain("n1").Position + new Vector3(1.2f, 1, 0),
                    .. game.State.Get<TerrainEntity>().Select(static terrain => terrain.Position),
                ];
                foreach (var place in uncovered)
                    Assert.DoesNotContain(cards, card => card.Contains(game.ToScreen(place)));
                studio.SaveScreenshot(game.Host, $"menu_{node}_{window.X}x{window.Y}");

                // Taps next to the menu.
                game.Tap(game.ToScreen(new Vector3(0, 0, 3)));
                game.Run(0.8);
                Assert.Null(game.BuildMenu);
            }
        }
        Assert.Empty(game.Errors);
    }

    [Fact]
    public void Quick_second_tap_does_not_close_the_build_menu()
    {
        using var game = TestSandbox.StartAlone(swordsmen: 1);
        game.Tap(game.Terrain("n2"));
        game.Run(0.3);
        game.Tap(game.Terrain("n2"));
        game.Run(0.6);
        Assert.NotNull(game.BuildMenu);

        game.Tap(game.Terrain("n2"));
        game.Run(0.6);
        Assert.Null(game.BuildMenu);
    }

    [Fact]
    public void Build_menu_shows_MAX_if_no_upgrade_is_left()
    {
        using var game = TestSandbox.StartAlone(swordsmen: 1);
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
    public void Build_menu_closes_when_its_terrain_is_lost()
    {
        using var game = TestSandbox.StartAlone(swordsmen: 1);
        game.Tap(game.Terrain("n2"));
        game.Run(0.5);
        Assert.NotNull(game.BuildMenu);

        SimulationWorld.Find()!.State.FindOne<TerrainEntity>(static terrain => terrain.NodeId == "n2")!.ControllingTeam = Team.Visitor;

        game.RunUntil(() => game.BuildMenu == null, within: 1);
    }
}
