using System.Numerics;
using Engine.Graphics;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tests;
using Taloran.Client.Game.Animators;
using Taloran.Client.Game.Cameras;
using Taloran.Client.Game.Controllers;
using Taloran.Client.Game.View;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Tests;

public sealed class FieldTests(StudioFixture studio) : IClassFixture<StudioFixture>
{
    [Theory]
    [InlineData("first_steps")]
    [InlineData("twin_fords")]
    [InlineData("three_roads")]
    public void Battle_on_screen_matches_the_simulation_and_is_cleared_at_the_end(string map)
    {
        using var field = new TestField(map, bots: true);
        var result = default(GameplayResult?);
        field.Gameplay.OnFinished += ended => result = ended;
        var maxTroops = 0;
        for (var time = 0; result == null; time++)
        {
            field.Host.Advance(0.1);
            Assert.Empty(field.Errors);
            Assert.All(field.State, static entity => Assert.Equal("Presentation", entity.Object.Scene.Name));
            maxTroops = Math.Max(maxTroops, field.State.Get<TroopEntity>().Count);
            Assert.True(time < 3000);
        }

        Assert.True(maxTroops > 10);
        Assert.Superset(new HashSet<string> { "attack", "death", "gold-ready" }, field.PlayedSounds);
        // The battle has ended, so the player's view has caught up with the simulation.
        Assert.Equal(Describe(field.Simulation), Describe(field.State));

        field.Run(8);
        field.Gameplay.Stop();
        field.Gameplay.Unload();
        field.Run(0.1);

        var drawList = new DrawList();
        field.Host.Draw(drawList);
        Assert.Equal((0, 0), (field.State.Count(), drawList.QuadCount));
        Assert.Empty(field.Errors);

        static string Describe(State state) => string.Join(", ", state
            .Where(static entity => entity is not DynamicGroupEntity)
            .Select(static entity => $"{entity.Id} {entity.Key}")
            .Order());
    }

    [Theory]
    [InlineData(0.95)]
    [InlineData(3)]
    public void Paused_local_battle_shows_no_connection_warning(double seconds)
    {
        using var field = new TestField("first_steps");
        var (clock, shown, warnings) = (field.Gameplay.Simulation.Clock, field.Gameplay.Presentation.Clock, 0);
        field.Gameplay.OnConnectivityWarning += () => warnings++;
        foreach (var (pause, resume) in new (Action, Action)[] { (clock.Pause, clock.Resume), (field.Gameplay.Pause, field.Gameplay.Resume) })
        {
            pause();
            field.Run(seconds);
            Assert.Equal(clock.Tick, shown.Tick);
            resume();
            field.Run(1.5);
            Assert.InRange(shown.Tick, clock.Tick - 4, clock.Tick - 3);
        }
        Assert.Equal(0, warnings);
    }

    [Fact]
    public void Each_map_skin_has_its_own_castles_and_terrains()
    {
        var seen = new HashSet<Sprite>();
        foreach (var map in TestField.Game.MapDataset.DistinctBy(static map => map.Skin))
        {
            using var field = new TestField(map.Name);
            field.Run(6);
            field.TakePictures(studio, $"field_{map.Skin}", new(540, 960), new(1280, 720));

            var (castle, terrain) = (field.State.FindCastle(Team.Home)!, field.State.Get<TerrainEntity>().First());
            Assert.True(seen.Add(castle.Object.Find("Body")!.Get<SpriteRenderer>()!.Sprite!));
            Assert.True(seen.Add(terrain.Object.Find("Disc")!.Get<SpriteRenderer>()!.Sprite!));
            Assert.Empty(field.Errors);
        }
    }

    [Fact]
    public void Bot_battle_is_aborted_after_six_failed_internet_checks_in_a_row()
    {
        using var field = new TestField("first_steps");
        field.Gameplay.FakeConnection = true;

        foreach (var online in new[] { false, false, false, false, false, true, false, false, false, false, false })
        {
            field.IsOnline = online;
            field.Gameplay.HealthCheck();
        }
        Assert.Equal(GameplayStatus.Running, field.Gameplay.Status);
        field.Gameplay.HealthCheck();
        Assert.Equal(GameplayStatus.Aborted, field.Gameplay.Status);
    }

    [Fact]
    public void Conquests_fights_and_the_fall_of_a_castle_cause_no_errors()
    {
        using var field = new TestField("twin_fords");
        field.Run(1);
        field.TakePictures(studio, "field_start");

        field.Spawn(Team.Home, "Swordsman", "n7", 4).Spawn(Team.Home, "Archer", "n7", 4).Spawn(Team.Home, "Catapult", "n3", 2);
        field.Spawn(Team.Visitor, "Spearman", "n4", 6).Spawn(Team.Visitor, "Champion", "n4", 1);
        field.RunUntil(() => field.State.CountByTeam<TerrainEntity>(Team.Home) == 4, 5);
        field.Run(0.2);
        field.TakePictures(studio, "field_conquest");

        field.Build(Team.Home, "WatchtowerTower", "n3");
        field.Build(Team.Home, "ArcherBarrack", "n2");
        field.Build(Team.Home, "MiningCampCollector", "n2");
        field.March(Team.Visitor, "n7");
        field.Run(4);
        field.TakePictures(studio, "field_fight");

        field.Simulation.FindCastle(Team.Visitor)!.Health = 1;
        field.Spawn(Team.Home, "Swordsman", "n6", 8);
        field.Run(0.5);
        field.March(Team.Home, "n6");
        field.RunUntil(() => field.Gameplay.Status == GameplayStatus.Finished, 20);
        field.Run(0.4);
        field.TakePictures(studio, "field_fall");
        Assert.Contains("castle-explosion", field.PlayedSounds);

        field.Gameplay.Presentation.FogOfWar = false;
        field.Gameplay.Presentation.Camera!.RevealFog(2);
        field.Run(1);
        field.TakePictures(studio, "field_lifting", new(540, 960), new(1280, 720));
        field.Run(1.5);
        field.TakePictures(studio, "field_end");

        Assert.Empty(field.Errors);
    }

    [Fact]
    public void Troops_are_not_counted_twice_when_they_finish_training()
    {
        using var field = new TestField();
        field.Spawn(Team.Home, "Archer", "n2", 8).Build(Team.Home, "SwordsmanBarrack", "n2");
        var counts = new List<int>();
        field.Host.Sending += () => counts.Add(field.State.CountUnits(Team.Home));
        field.RunUntil(() => field.State.CountByTeam<TroopEntity>(Team.Home) == 12, 30);
        field.Run(1);

        Assert.Equal([0, 12], counts.Distinct());
    }

    [Theory]
    [InlineData("Swordsman", "Spearman", 5, 0.34f)]
    [InlineData("Shieldbearer", "Swordsman", 12, 0.34f)]
    [InlineData("Swordsman", "Archer", 20, 0.45f)]
    public void Troops_in_a_melee_hide_less_than_half_of_each_other(string own, string other, int each, float maxHidden)
    {
        using var field = new TestField(fog: false);
        field.Spawn(Team.Home, own, "n5", each).Spawn(Team.Visitor, other, "n7", each);
        field.Run(0.5);
        field.March(Team.Visitor, "n5");
        field.RunUntil(() => field.State.Get<TroopEntity>().Count(static troop => troop.TroopStatus == TroopStatus.Attacking) >= each, 15);
        field.Run(1.5);
        field.TakePictures(studio, $"field_melee_{2 * each}");

        // The visible part of a figure is about 0.7 wide and 0.9 high.
        var positions = field.State.Get<TroopEntity>().Select(static troop => FieldProjection.Project(troop.Object.Position)).ToList();
        var hidden = positions.SelectMany((one, i) => positions.Skip(i + 1).Select(other =>
            Math.Max(1 - Math.Abs(one.X - other.X) / 0.7f, 0) * Math.Max(1 - Math.Abs(one.Y - other.Y) / 0.9f, 0)));
        Assert.InRange(hidden.Max(), 0, maxHidden);
        Assert.Empty(field.Errors);
    }

    [PictureFact]
    public void Conquered_terrain_changes_its_colour()
    {
        using var field = new TestField(fog: false);
        var terrain = field.State.Get<TerrainEntity>().First(static t => t.NodeId == "n7");
        // A point on the coloured ring, on a side without a road.
        var position = field.Host.FindByTag("MainCamera")!.Get<Camera>()!.ToScreen(terrain.Position + new Vector3(-1.63f, 0, 0));
        Assert.True(Red() > 0.7f);

        field.Spawn(Team.Home, "Swordsman", "n7", 6);
        field.Run(4.5);

        Assert.Equal(Team.Home, terrain.ControllingTeam);
        Assert.True(Red() < 0.4f);

        float Red() => studio.TakeScreenshot(field.Host)[(int)position.X, (int)position.Y].R;
    }

    [Fact]
    public void Flag_reaches_its_full_size_on_conquered_neutral_terrain()
    {
        using var field = new TestField("twin_fords", fog: false);
        var terrain = field.State.Get<TerrainEntity>().First(static t => t.ControllingTeam == Team.None);
        var flag = terrain.Object.GetBelow<Flag>(includeInactive: true)!;
        var size = flag.Object.LocalScale;

        field.Spawn(Team.Home, "Swordsman", terrain.NodeId, 6);
        field.RunUntil(() => terrain.ControllingTeam == Team.Home, 10);
        field.Run(1);

        Assert.True(flag.Object.Active);
        Assert.Equal(size, flag.Object.LocalScale);
    }

    [Fact]
    public void There_are_no_gaps_between_the_battlefield_and_the_land_beside_it()
    {
        using var field = new TestField();
        var lands = new[] { "FarLeftWoods", "LeftWoods", "Ground", "RightWoods", "FarRightWoods" }
            .Select(name => field.Host.Find(name)!)
            .Select(static land => (Left: land.Position.X - Sprite(land).Origin.X / Sprite(land).PixelsPerUnit, Sprite(land).Size.X))
            .ToArray();

        // The land shows faintly through the fog, so a gap or an overlap would look like a line in the clouds.
        Assert.All(lands.Zip(lands.Skip(1)), static pair => Assert.Equal(pair.First.Left + pair.First.X, pair.Second.Left, 0.001f));

        static Sprite Sprite(SceneObject land) => land.Get<SpriteRenderer>()!.Sprite!;
    }

    [Fact]
    public void Fog_hides_the_progress_of_a_conquest()
    {
        using var field = new TestField("twin_fords");
        var terrain = field.State.Get<TerrainEntity>().First(static t => t.ControllingTeam == Team.None && !t.VisibleBy(Team.Home));
        var ring = terrain.Object.Find("Conquest")!.Get<SpriteRenderer>()!;

        field.Spawn(Team.Visitor, "Swordsman", terrain.NodeId, 3);
        field.Run(1.5);
        Assert.False(ring.Enabled);

        field.Gameplay.Presentation.FogOfWar = false;
        field.Run(0.1);
        Assert.True(ring.Enabled);
        Assert.InRange(ring.FillAmount, 0.1f, 0.9f);
    }

    [Fact]
    public void Fog_opens_around_troops_but_still_hides_distant_enemies()
    {
        using var field = new TestField();
        var fog = FogView.Find(field.Host)!;
        var terrain = field.State.Get<TerrainEntity>().First(static t => t.NodeId == "n7");
        var controller = terrain.GetComponent<TerrainController>()!;
        Assert.Equal((1, Team.None), (fog.CoverAt(terrain.Position), controller.KnownTeam));

        field.Spawn(Team.Home, "Outrider", "n4", 2).Spawn(Team.Visitor, "Swordsman", "n9", 1);
        field.Run(0.5);
        field.March(Team.Home, "n7");
        field.Run(4);
        Assert.True(fog.CoverAt(terrain.Position) < 0.1f);
        Assert.Equal(Team.Visitor, controller.KnownTeam);

        var hidden = field.State.Get<TroopEntity>().Single(static troop => troop.Team == Team.Visitor);
        Assert.False(hidden.Object.Active);
        field.Gameplay.Presentation.FogOfWar = false;
        Assert.True(hidden.Object.Active);
    }

    [Fact]
    public void Fog_lifts_gradually_starting_at_the_players_end_of_the_battlefield()
    {
        using var field = new TestField().Spawn(Team.Visitor, "Swordsman", "n8", 1);
        field.Run(0.5);
        var fog = FogView.Find(field.Host)!;
        var hidden = field.State.Get<TroopEntity>().Single().Object;
        field.Gameplay.Presentation.FogOfWar = false;
        field.Gameplay.Presentation.Camera!.RevealFog(2);
        field.Run(0.02);
        Assert.False(hidden.Active);
        field.Run(1.2);

        // The fog lifts from the player's end. It has left the middle of the battlefield, but still covers the enemy's end.
        var (near, far) = (new Vector3(0, 0, 16), new Vector3(-4, 0, 30));
        Assert.Equal((0, 1, false), (fog.CoverAt(near), fog.CoverAt(far), hidden.Active));
        field.Run(1);
        Assert.Equal((0, true), (fog.CoverAt(far), hidden.Active));
    }

    [Fact]
    public void Troops_move_smoothly_between_simulation_ticks()
    {
        using var field = new TestField(fog: false);
        field.Spawn(Team.Home, "Swordsman", "n1", 4);
        field.Run(1);
        field.March(Team.Home, "n5");
        field.Run(1.5);
        var troop = field.State.Get<TroopEntity>().First();

        // Uses a frame rate that is higher than the battle's tick rate, and not a multiple of it.
        var steps = new List<float>();
        for (var i = 0; i < 200; i++)
        {
            var previous = troop.Object.Position;
            field.Host.Advance(1 / 144.0);
            steps.Add(Vector3.Distance(previous, troop.Object.Position));
        }

        Assert.InRange(steps.Min(), steps.Average() * 0.5f, steps.Average());
        Assert.InRange(steps.Max(), steps.Average(), steps.Average() * 1.7f);
    }

    [Fact]
    public void Target_takes_damage_when_the_arrow_arrives()
    {
        using var field = new TestField(fog: false);
        field.Spawn(Team.Home, "Archer", "n4", 1).Spawn(Team.Visitor, "Shieldbearer", "n7", 1);
        field.Run(0.5);
        field.March(Team.Visitor, "n4");
        var target = field.State.Get<TroopEntity>().Single(static troop => troop.Team == Team.Visitor);
        var (hits, arrivals, arrowCount) = (new List<double>(), new List<double>(), 0);
        target.OnHit.Action += () => hits.Add(field.Host.Time);
        while ((hits.Count < 3 || arrivals.Count < 3) && field.Host.Time < 30)
        {
            field.Run(1 / 60.0);
            var previousCount = arrowCount;
            arrowCount = field.FindAll<FakeProjectileController>().Count;
            if (arrowCount < previousCount)
                arrivals.Add(field.Host.Time);
        }

        Assert.Equal((3, 3), (hits.Count, arrivals.Count));
        Assert.All(hits.Zip(arrivals), static pair => Assert.Equal(pair.Second, pair.First, 0.05));
        Assert.Empty(field.Errors);
    }

    [Fact]
    public void Ballista_bolt_is_visible_until_the_point_where_it_hits()
    {
        using var field = new TestField(fog: false);
        field.Build(Team.Home, "BallistaTower", "n3");
        field.Spawn(Team.Visitor, "Shieldbearer", "n5", 3);
        field.RunUntil(() => field.State.Get<TowerEntity>().Count > 0, 30);
        field.March(Team.Visitor, "n3");
        field.RunUntil(() => field.Simulation.Get<ProjectileEntity>().Count > 0, 30);
        var bolt = field.Simulation.GetOne<ProjectileEntity>()!;
        var start = bolt.Position;

        // Destroys the bolt halfway, as if it had hit something.
        field.RunUntil(() => Vector3.Distance(start, bolt.Position) > 3, 2);
        var shown = field.State.Get<ProjectileEntity>(bolt.Id)!;
        var body = shown.Object.Find("Missile")!;
        var (end, steps) = (bolt.Position, new List<float>());
        bolt.Destroy(0);
        while (shown.Exists())
        {
            if (body.Active)
                steps.Add(Vector3.Distance(start, shown.Position));
            field.Run(1 / 60.0);
        }

        Assert.Equal(Vector3.Distance(start, end), steps[^1], 0.2f);
        Assert.Equal(steps.Distinct(), steps);
        Assert.Empty(field.Errors);
    }

    [Fact]
    public void Tower_aims_at_its_target_and_then_faces_forward_again()
    {
        using var field = new TestField(fog: false);
        field.Build(Team.Home, "BallistaTower", "n3");
        field.Spawn(Team.Visitor, "Swordsman", "n5", 3);
        field.RunUntil(() => field.State.Get<TowerEntity>().Count > 0, 30);
        var bow = field.State.Get<TowerEntity>().Single().Object.GetBelow<TroopAnimator>(includeInactive: true)!;
        field.March(Team.Visitor, "n3");

        field.RunUntil(() => bow is { State: AnimatorState.Attack, Clip.Name: not "ballista_home_attack_090" }, 30);
        field.RunUntil(() => bow.State == AnimatorState.Idle, 30);

        Assert.Equal("ballista_home_idle_090", bow.Clip!.Name);
    }

    [Theory]
    [InlineData("Swordsman", Team.Home, false, false)]
    [InlineData("Champion", Team.Home, true, false)]
    [InlineData("Swordsman", Team.Visitor, false, true)]
    public void Health_bar_is_hidden_only_for_the_players_undamaged_troops(string troop, Team team, bool strong, bool shown)
    {
        using var field = new TestField(fog: false);
        field.Spawn(team, troop, "n5", 1);
        field.Run(0.6);
        var entity = field.Simulation.Get<TroopEntity>().Single();
        var bar = field.State.Get<TroopEntity>().Single().Object.Find("Bar")!;
        var width = bar.Find("Frame")!.Get<SpriteRenderer>()!.Size.X;
        Assert.Equal((shown, strong), (bar.Active, width > 0.52f));

        entity.Health /= 2;
        field.Run(0.6);

        Assert.True(bar.Active);
        Assert.Equal((width - 0.068f) / 2, bar.Find("Filling")!.Get<SpriteRenderer>()!.Size.X, 0.01f);
    }

    [Theory]
    [InlineData(1, 0, 0, false)]
    [InlineData(0, -1, 270, false)]
    [InlineData(-1, 1, 45, true)]
    [InlineData(-1, -0.05, 0, true)]
    [InlineData(0.7, -0.6, 315, false)]
    public void Troop_uses_the_drawing_or_mirror_image_closest_to_its_direction(float x, float z, int drawn, bool mirrored)
    {
        var angle = AnimationAngle.Find(new Vector3(x, 0, z), AnimationAngle.All[4]);

        Assert.Equal((drawn, mirrored), (angle.Drawn.Value, angle.Flippable));
    }
}
