/*
 * Checks options that content authors can set but the shipped battle content leaves unused. Load
 * copies the battle files to a temporary folder, edits them with regular expressions and builds a
 * library from the result. The tests pass that library to a TestField or take a template from it,
 * then run the field and compare the simulation with the objects on display. The flash test needs
 * no changed content.
 */
using System.Numerics;
using System.Text.RegularExpressions;
using Engine;
using Engine.Content;
using Engine.Graphics;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tests;
using Taloran.Client.App;
using Taloran.Client.Game.Animators;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Tests;

/// <summary>Tests what authors can change about the appearance of battles, beyond what the shipped content uses.</summary>
public sealed class AuthoredFieldTests(StudioFixture studio) : IClassFixture<StudioFixture>
{
    [Fact]
    public void Mine_with_limited_gold_shows_a_countdown_and_then_disappears()
    {
        // The first change caps levels at 1 and sets a collection limit of 2. The second adds a
        // sight circle to the collector's template, and its pattern matches only if the two
        // elements stand on adjacent lines with this exact indentation.
        using var field = new TestField(fog: false, game: GameData.Of(Load(
            (@"""maxLevel"": \d+,", "\"maxLevel\": 1, \"collectionLimit\": 2,"),
            ("    <CollectorEntity />\n    <ToggleVisibilityController />", "    <CollectorEntity />\n    <FieldOfViewController fieldOfView=\"#Sight\" />\n    <OnTerrain name=\"Sight\" sprite=\"sight\" lead=\"0.1\" />\n    <ToggleVisibilityController />"))));
        field.Build(Team.Home, "MiningCampCollector", "n2");
        field.Run(1.5);

        var mine = field.Simulation.Get<CollectorEntity>().Single();
        var shown = field.State.Get<CollectorEntity>().Single().Object;
        var (bar, timer, sight) = (shown.Find("Bar")!, shown.Find("Timer")!, shown.Find("Sight")!);
        Assert.Equal((false, false, true), (shown.Find("Workers")!.Active, bar.Active, timer.Active));
        Assert.InRange(int.Parse(timer.GetBelow<Text>()!.Content), 1, 3);
        // Half the sprite's width times its scale is the radius on display. A sprite 4 wide at
        // scale 1.5, for example, shows a radius of 3.
        Assert.Equal(mine.FieldOfView, sight.Get<SpriteRenderer>()!.Sprite!.Size.X / 2 * sight.LocalScale.X, 0.01f);

        // The damage goes directly into the simulation, and the health bar, hidden until now, must
        // appear once the field has run.
        mine.Health /= 2;
        field.Run(0.6);
        Assert.True(bar.Active);
        field.TakePictures(studio, "field_dry_mine");

        field.RunUntil(() => !shown.Exists(), within: 8);
        Assert.Empty(field.Errors);
    }

    [Fact]
    public void Text_returns_to_its_original_colour_after_two_overlapping_flashes()
    {
        using var field = new TestField();
        field.Build(Team.Home, "MiningCampCollector", "n2");
        field.Run(1);
        var number = field.State.Get<CollectorEntity>().Single().Object.Find("Workers")!.GetBelow<Text>()!;
        var animations = number.Object.Parent!.Get<AnimationHelper>()!;

        // The second flash starts while the first is still running. If it took the tinted colour
        // of that moment as the one to restore, the text would never return to white.
        for (var hits = 0; hits < 2; hits++)
        {
            animations.RunHitTextAnimation();
            field.Run(0.1);
            Assert.True(number.Color.G < 0.7f);
        }

        field.Run(0.4);
        Assert.Equal(Color.White, number.Color);
    }

    [Theory]
    [InlineData("", 0.8)]
    [InlineData("speed=\"2\"", 2)]
    [InlineData("instant=\"true\"", 0)]
    public void Projectile_template_can_set_the_speed_or_make_the_hit_instant(string option, double seconds)
    {
        var library = Load(("<Template name=\"ArrowShot\"", $"<Template name=\"ArrowShot\" {option}"));
        using var field = new TestField();
        var target = field.State.FindCastle(Team.Home)!;
        var shot = field.Host.Instantiate(library.Template("ArrowShot"));
        shot.Position = target.Object.Position + new Vector3(4, 0.45f, 0);
        // The target is 4 units away along X, so a speed of 2 takes about 2 seconds. Without an
        // option, the flight lasts the 0.8 seconds set in Time.
        var flight = shot.Get<FakeProjectileController>()!;
        (flight.Target, flight.Time) = (target, 0.8f);
        // NaN makes the comparison below fail if OnHit is never raised. A start value of 0 would
        // let the instant case pass without a hit.
        var (begin, arrival) = (field.Host.Time, double.NaN);
        flight.OnHit += () => arrival = field.Host.Time - begin;

        field.Run(2.5);

        Assert.Equal(seconds, arrival, 0.05);
        Assert.False(shot.Exists());
        Assert.Empty(field.Errors);
    }

    /// <summary>Loads the shipped content for battles with some text replaced.</summary>
    private static ContentLibrary Load(params (string Old, string New)[] changes)
    {
        var folder = Directory.CreateTempSubdirectory().FullName;
        try
        {
            foreach (var part in new[] { "data/battle", "templates/battle", "templates/presentation" })
            {
                foreach (var file in Directory.EnumerateFiles(Path.Combine(ContentFolder.Path, part), "*.*", SearchOption.AllDirectories))
                {
                    // The changes are applied in order, each to the result of the one before. A
                    // pattern that matches nothing leaves the text as it is without an error.
                    var text = changes.Aggregate(File.ReadAllText(file), static (text, change) => Regex.Replace(text, change.Old, change.New));
                    // Subfolders are flattened, so file names must be unique within a part. The
                    // prefix keeps equal names from different parts apart.
                    File.WriteAllText(Path.Combine(folder, part.Replace('/', '-') + Path.GetFileName(file)), text);
                }
            }
            return ContentLibrary.Load(ContentFolder.Path, [folder, "client", "screens"], typeof(AppDelegate).Assembly, typeof(GameData).Assembly);
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }
}
