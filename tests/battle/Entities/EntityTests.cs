using System.Numerics;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Util;

namespace Taloran.Battle.Tests.Entities;

public sealed class EntityTests : IDisposable
{
    private readonly TestWorld _world = new();

    public void Dispose() => _world.Dispose();

    [Fact]
    public void Building_occupies_its_slot_until_another_team_holds_the_terrain()
    {
        var terrain = _world.Terrain("n1", z: 10, Team.Home);
        var data = new CollectorData { Name = "Mine", Limit = 1 };
        Assert.Equal([new Vector3(1, 0, 10.5f), new Vector3(-1, 0, 10.5f)], terrain.Slots);

        var mine = _world.Building<CollectorEntity>(data, Team.Home, new Vector3(1, 0, 10.599f), "n1", Equip);
        Assert.Equal(new Vector3(-1, 0, 10.5f), terrain.FindNextAvailableSlot());
        Assert.Equal([mine], terrain.FindBuildings());
        Assert.True(terrain.HasReachedMaxLimitOf(data));
        Assert.Equal(BuildingDirection.Left, terrain.GetBuildingDirection(mine.Position));

        terrain.ControllingTeam = Team.Visitor;
        Assert.Equal([new Vector3(-1, 0, 9.5f), new Vector3(1, 0, 9.5f)], terrain.Slots);
        Assert.False(terrain.HasBuildings());

        terrain.ControllingTeam = Team.None;
        mine.Position = terrain.Position;
        Assert.True(terrain.HasUsedAllSlots());

        static void Equip(CollectorEntity mine) => mine.Card = new CollectorCard(null!, 1, new CollectorAttributes { MaxHealth = 10 });
    }

    [Fact]
    public void Garrison_only_accepts_friendly_troops_whose_path_ends_there()
    {
        var terrain = _world.Terrain("n1", z: 10, Team.Home);
        var troop = _world.Troop(Team.Home, z: 11.9f);
        Assert.True(terrain.CanGroup(troop));
        Assert.False(terrain.CanGroup(_world.Troop(Team.Home, z: 12)));
        Assert.False(terrain.CanGroup(_world.Troop(Team.Visitor, z: 10)));

        var passing = _world.March(new Path(new Waypoint(terrain), new Waypoint(_world.Terrain("n2", z: 20))), troop);
        Assert.False(terrain.CanGroup(troop));
        passing.Path = new Path(new Waypoint(terrain));
        Assert.True(terrain.CanGroup(troop));
        terrain.HomeRallyTo = "n2";
        Assert.False(terrain.CanGroup(troop));
        Assert.True(terrain.CanRally(troop));
        terrain.HomeRallyTo = "";
        terrain.Add(troop);

        Assert.Empty(passing.Troops);
        Assert.Same(terrain, troop.Group);
        Assert.False(terrain.CanGroup(troop));

        troop.Destroy(1);
        Assert.Empty(terrain.Troops);
        Assert.Null(troop.Group);
    }

    [Fact]
    public void Construction_adds_health_to_a_tower_but_does_not_repair_damage()
    {
        var tower = Tower(duration: 10);
        Assert.Equal((100, 100), (tower.Health, tower.MaxHealth));

        tower.ConstructionElapsedTime = 5;
        tower.DoConstructionStep();
        tower.InflictDamage(20);
        tower.ConstructionElapsedTime = 6;
        tower.DoConstructionStep();
        Assert.Equal((320, 340), (tower.Health, tower.MaxHealth));

        tower.ConstructionElapsedTime = 20;
        tower.DoConstructionStep();
        Assert.Equal((480, 500), (tower.Health, tower.MaxHealth));
    }

    [Fact]
    public void Tower_without_construction_time_is_complete_after_one_step()
    {
        var tower = Tower(duration: 0);
        tower.DoConstructionStep();

        Assert.True(tower.HasFinishedConstruction());
        Assert.Equal(500, tower.Health);
    }

    [Theory]
    [InlineData(4, 1, 25, 1, 4)]
    [InlineData(4, 3, 75, 3, 4f / 3)]
    [InlineData(0, 0, 100, 1, 1)]
    [InlineData(1, 9, 100, 1, 1)]
    public void Collector_at_a_lower_level_has_less_health_and_works_more_slowly(int maxLevel, int startLevel, int health, int level, float duration)
    {
        var mine = Mine(maxLevel, startLevel);

        Assert.Equal((health, level, duration), (mine.Health, mine.CurrentLevel, mine.CollectionDuration));
    }

    [Fact]
    public void Collector_loses_a_level_when_its_health_drops_far_enough()
    {
        var mine = Mine(maxLevel: 4, startLevel: 1);
        mine.Upgrade();
        Assert.Equal((50, 2), (mine.Health, mine.CurrentLevel));
        mine.InflictDamage(24);
        Assert.Equal(2, mine.CurrentLevel);
        mine.InflictDamage(1);
        Assert.Equal(1, mine.CurrentLevel);
    }

    [Fact]
    public void Walls_share_damage_and_health_with_their_castle()
    {
        var card = new CastleCard(null!, 1, new CastleAttributes { MaxHealth = 1000 }, new CastleWallAttributes());
        var castle = _world.Create<CastleEntity>(new CastleData { Name = "Castle" }, castle => castle.Card = card);
        var walls = Enumerable.Range(0, 2).Select(_ => _world.Create<CastleWallEntity>(new CastleWallData { Name = "Wall" }, wall =>
        {
            wall.Card = card;
            wall.Castle = castle;
        })).ToList();
        var hits = 0;
        castle.OnHit.Action += () => hits++;

        walls[0].ScheduleDamage(300);
        walls[1].ScheduleDamage(200);
        Assert.Equal(500, castle.TotalScheduledDamage());
        castle.InflictDamage(castle.TotalScheduledDamage());

        Assert.Equal(2, hits);
        Assert.All(walls, wall => Assert.Equal(500, wall.Health));
    }

    [Fact]
    public void Enemy_stays_visible_while_any_troop_of_the_other_team_sees_it()
    {
        var enemy = _world.Troop(Team.Visitor, z: 0);
        var (one, other) = (_world.Troop(Team.Home, z: 0), _world.Troop(Team.Home, z: 0));
        one.AddToView(enemy);
        one.AddToView(enemy);
        other.AddToView(enemy);
        one.RemoveFromView(enemy);
        Assert.True(enemy.VisibleBy(Team.Home));

        other.RemoveFromView(enemy);
        other.RemoveFromView(enemy);
        Assert.False(enemy.VisibleBy(Team.Home));
        Assert.True(enemy.VisibleBy(Team.Visitor));

        one.AddToView(enemy);
        Assert.True(enemy.VisibleBy(Team.Home));
    }

    [Fact]
    public void Player_spends_only_the_amounts_they_can_afford()
    {
        var player = _world.Create<PlayerEntity>(new PlayerData { Name = "Player" }, player => player.Gold = 5);

        Assert.False(player.RemoveResource(new Resource(ResourceType.Gold, 6)));
        Assert.Equal(new MissingResource(new(ResourceType.Food, 0), new(ResourceType.Food, 1)),
            player.GetMissingResource(new(ResourceType.Gold, 5), new(ResourceType.Food, 1), new(ResourceType.Gold, 9)));
        Assert.True(player.RemoveResource(new Resource(ResourceType.Gold, 5)));
        Assert.False(player.AddResource(new Resource(ResourceType.None, 1)));
        Assert.Equal(0, player.Gold);

        player.Gold = 5;
        Assert.False(player.RemoveResources(new(ResourceType.Gold, 3), new(ResourceType.Gold, 4)));
        Assert.Equal(2, player.Gold);
    }

    [Fact]
    public void FindInFieldOfView_includes_enemies_seen_by_allies_but_each_only_once()
    {
        var (enemy, hidden) = (_world.Troop(Team.Visitor, z: 0), _world.Troop(Team.Visitor, z: 0));
        var (scout, ally) = (_world.Troop(Team.Home, z: 0), _world.Troop(Team.Home, z: 0));
        scout.AddToView(enemy);
        scout.AddToView(ally);
        ally.AddToView(scout);
        ally.AddToView(enemy);
        ally.AddToView(hidden);

        Assert.Equal([enemy, hidden], scout.FindInFieldOfView<TroopEntity>(static seen => seen.Team == Team.Visitor, static seen => seen.Team == Team.Home));
    }

    private CollectorEntity Mine(int maxLevel, int startLevel) => _world.Building<CollectorEntity>(
        new CollectorData { Name = "Mine", MaxLevel = maxLevel, StartLevel = startLevel, CollectionDuration = 1 },
        Team.Home, default, "n1", mine => mine.Card = new CollectorCard(null!, 1, new CollectorAttributes { MaxHealth = 100 }));

    private TowerEntity Tower(int duration) => _world.Building<TowerEntity>(
        new TowerData { Name = "Tower", ConstructionDuration = duration }, Team.Home, default, "n1", tower =>
            tower.Card = new TowerCard(null!, 1, new TowerAttributes { InitialMaxHealth = 100, MaxHealth = 500 }));
}
