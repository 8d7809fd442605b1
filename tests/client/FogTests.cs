using System.Numerics;
using Engine.Graphics;
using Engine.Tests;
using Taloran.Client.Game.Cameras;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Tests;

public sealed class FogTests(StudioFixture studio) : IClassFixture<StudioFixture>
{
    // How long clouds may take to appear or disappear, in seconds.
    private const double MaxDelay = 1;

    [Fact]
    public void Clouds_cover_hidden_enemies_but_not_visible_ones_on_all_layouts()
    {
        var layouts = TestField.Game.MapDataset.DistinctBy(static map => map.Layout).ToList();

        Assert.NotEmpty(layouts);
        Assert.Empty(layouts.AsParallel().SelectMany(FindErrors));
    }

    [Fact]
    public void Fog_does_not_cover_a_terrain_surrounded_by_the_players_terrains()
    {
        using var field = new TestField("otter_island");
        foreach (var terrain in field.Simulation.Get<TerrainEntity>().Where(static terrain => terrain.NodeId is "n3" or "n4" or "n6" or "n7"))
            terrain.ControllingTeam = Team.Home;
        field.Run(3);

        Assert.Equal(0, FogView.Find(field.Host)!.CoverAt(field.State.FindOne<TerrainEntity>(static terrain => terrain.NodeId == "n5")!.Position));
    }

    [Fact]
    public void Returning_fog_leaves_no_lone_cloud_in_the_middle_of_a_terrain()
    {
        using var field = new TestField("mill_race");
        foreach (var terrain in field.Simulation.Get<TerrainEntity>().Where(static terrain => terrain.NodeId is not ("n5" or "n6")))
            terrain.ControllingTeam = Team.Home;
        field.Spawn(Team.Home, "Outrider", "n5", 4).Run(0.4);
        field.March(Team.Home, "n6");
        field.Run(1);
        var middle = field.State.FindOne<TerrainEntity>(static terrain => terrain.NodeId == "n5")!.Position;
        var fog = FogView.Find(field.Host)!;
        var around = Enumerable.Range(0, 12).Select(i => middle + 1.3f * new Vector3(MathF.Cos(i), 0, MathF.Sin(i))).ToList();

        for (var time = 0.0; time < 10; time += 0.1)
        {
            field.Run(0.1);
            Assert.False(fog.Covers(middle) && around.All(place => fog.CoverAt(place) == 0), $"There is a single small cloud after {time:0.0} s.");
        }
    }

    [PictureFact]
    public void Clouds_are_drawn_where_the_fog_covers_the_ground()
    {
        using var field = new TestField("mill_race");
        field.Spawn(Team.Home, "Outrider", "n3", 2);
        field.Run(1);
        field.March(Team.Home, "n8");
        field.Run(5);
        var fog = FogView.Find(field.Host)!;
        var camera = field.Host.FindByTag("MainCamera")!.Get<Camera>()!;
        var castles = field.State.Get<CastleEntity>().Select(static castle => castle.Position).ToList();
        var points = Enumerable.Range(0, 10 * 34).Select(static i => new Vector3(i % 10 - 4.5f, 0, i / 10 + 0.5f))
            .Where(point => castles.All(castle => Vector3.Distance(castle, point) > 4))
            .Select(point => (Cover: fog.CoverAt(point), Pixel: camera.ToScreen(point)))
            .Where(static point => point.Cover is 0 or 1)
            .ToList();

        var covered = studio.TakeScreenshot(field.Host);
        fog.Intensity = 0;
        field.Host.Advance(0);
        var clear = studio.TakeScreenshot(field.Host, "Clouds_are_gone");

        Assert.InRange(points.Count(static point => point.Cover == 1), 100, 250);
        // Tolerates some differences because clouds sway a little and cast shadows.
        Assert.InRange(points.Count(point => point.Cover == 1 != IsChanged(point.Pixel)), 0, points.Count / 40);

        bool IsChanged(Vector2 pixel)
        {
            var (one, other) = (covered[(int)pixel.X, (int)pixel.Y], clear[(int)pixel.X, (int)pixel.Y]);
            return Math.Abs(one.R - other.R) + Math.Abs(one.G - other.G) + Math.Abs(one.B - other.B) > 0.1f;
        }
    }

    [Fact]
    public void Fog_removes_faded_clouds_and_allocates_no_memory()
    {
        using var field = new TestField();
        var bank = new FogBank();
        Drift(0.1f);
        var before = CountClouds();

        field.Spawn(Team.Home, "Outrider", "n4", 2);
        field.Run(0.5);
        field.March(Team.Home, "n7");
        field.Run(4);
        Drift(3);

        Assert.InRange(CountClouds(), 1, before - 10);
        Assert.Equal(0, Allocations.Measure(() => Drift(1)));

        void Drift(float seconds)
        {
            for (var time = 0f; time < seconds; time += 0.05f)
            {
                bank.Update(field.State);
                bank.Drift(0.05f);
            }
        }

        int CountClouds() => Enumerable.Range(0, FogBank.Columns * FogBank.Rows).Count(i => bank[i % FogBank.Columns, i / FogBank.Columns].Opacity > 0);
    }

    private static HashSet<string> FindErrors(MapData map)
    {
        using var field = new TestField(map.Name, bots: true);
        var fog = FogView.Find(field.Host)!;
        var (errors, wrongSince) = (new HashSet<string>(), new Dictionary<uint, double>());
        while (field.Gameplay.Status == GameplayStatus.Running)
        {
            field.Host.Advance(0.1);
            foreach (var enemy in field.State.Get<IHasVisibility>().Where(static entity => entity.Team == Team.Visitor && entity is not TerrainEntity))
            {
                // Ignores attackers, which are always visible, and dying troops, which stay as visible as they were.
                var position = (IPositionable)enemy;
                var wrong = !enemy.AlwaysVisible && !enemy.OnWillDestroy.Triggered
                    && field.State.Get<TerrainEntity>().Any(terrain => terrain.Contains(position))
                    && enemy.Object.Active == fog.CoverAt(position.Position) > 0.5f;
                if (!wrong)
                    wrongSince.Remove(enemy.Id);
                else if (!wrongSince.TryAdd(enemy.Id, field.Host.Time) && field.Host.Time - wrongSince[enemy.Id] > MaxDelay)
                    errors.Add($"{map.Name}, {wrongSince[enemy.Id]:0.0} s: {enemy.Key} {enemy.Id} {(enemy.Object.Active ? "under clouds" : "unseen")}");
            }
        }
        return errors;
    }
}
