using System.Numerics;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Simulation.Behaviours;

namespace Taloran.Battle.Tests.Simulation;

/// <summary>How single units see, attack and damage each other.</summary>
public sealed class FightTests : IDisposable
{
    private readonly TestBattle _battle = TestBattle.On("twin_fords");

    public void Dispose() => _battle.Dispose();

    [Fact]
    public void Dying_sapper_damages_nearby_enemies_but_not_allies()
    {
        var sapper = _battle.With(Team.Home, "sapper", at: "n7").Troops[0];
        var friend = _battle.With(Team.Home, "swordsman", at: "n7").Troops[0];
        var enemies = _battle.With(Team.Visitor, "swordsman", count: 3, at: "n7").Troops;

        sapper.Die();
        _battle.Tick();

        Assert.Equal(friend.MaxHealth, friend.Health);
        Assert.All(enemies, enemy => Assert.Equal(sapper.ExplosionDamage, enemy.MaxHealth - enemy.Health));
    }

    [Fact]
    public void Ballista_bolt_can_hit_several_enemies_but_each_only_once()
    {
        _battle.Player(Team.Home).Tier = Tier.Tier2;
        var ballista = Assert.IsType<TowerEntity>(_battle.Build(Team.Home, "ballista", "n3"));
        _battle.Run(11);
        Assert.Equal(ballista.MaxHealthAfterConstruction, ballista.Health);
        var hits = new List<uint>();
        _battle.State.OnAddedEntity += entity =>
        {
            if (entity is ProjectileEntity bolt)
                bolt.OnHitTarget.Action += hits.Add;
        };

        _battle.With(Team.Visitor, "shieldbearer", count: 8, at: "n7").MarchingTo("n3");
        _battle.RunUntil(_ => hits.Count > 0, within: 20);
        _battle.RunUntil(b => b.State.GetOne<ProjectileEntity>() == null, within: 2);

        Assert.InRange(hits.Count, 2, 8);
        Assert.Distinct(hits);
    }

    [Fact]
    public void Enemy_is_only_visible_while_friendly_troops_are_nearby()
    {
        var enemy = _battle.With(Team.Visitor, "catapult", at: "n5").Troops[0];
        Assert.True(enemy.InvisibleFor(Team.Home));

        var scout = _battle.With(Team.Home, "outrider", at: "n3").MarchingTo("n5").Troops[0];
        _battle.RunUntil(_ => enemy.VisibleBy(Team.Home), within: 15);
        Assert.InRange(Vector3.Distance(scout.Position, enemy.Position), 3, 4.5f);

        scout.Die();
        _battle.Tick(2);
        Assert.True(enemy.InvisibleFor(Team.Home));
    }

    [Fact]
    public void Terrain_becomes_invisible_to_the_team_that_loses_it()
    {
        var terrain = _battle.Terrain("n7");
        _battle.With(Team.Home, "outrider", count: 3, at: "n3").MarchingTo("n7").RunUntil(_ => terrain.Team == Team.Home, within: 15);
        _battle.MarchingTo("n3").Run(6);

        _battle.With(Team.Visitor, "swordsman", at: "n7").RunUntil(_ => terrain.Team == Team.Visitor, within: 5);
        _battle.Tick();

        Assert.True(terrain.InvisibleFor(Team.Home));
    }

    [Fact]
    public void KnockBackOnAttack_pushes_the_target_away_from_the_attacker()
    {
        var fighter = _battle.With(Team.Home, "swordsman", at: "n7").Troops[0];
        fighter.Object.Add<KnockBackOnAttack>();
        fighter.Object.Add<KnockBackBehaviour>();
        var target = _battle.With(Team.Visitor, "shieldbearer", at: "n7").Troops[0];
        var (hit, distance) = (false, 0f);
        fighter.OnAttack.Action += _ => (hit, distance) = (true, Vector3.Distance(fighter.Position, target.Position));

        _battle.RunUntil(_ => hit, within: 5);
        _battle.Tick(2);

        Assert.InRange(Vector3.Distance(fighter.Position, target.Position), distance * 1.6f, distance * 2.1f);
    }

    [Fact]
    public void KnockBackOnProjectileHit_pushes_the_target_in_the_direction_of_flight()
    {
        var target = _battle.With(Team.Visitor, "shieldbearer", at: "n7").Troops[0];
        var (start, offset) = (target.Position, Vector3.UnitX / 2);
        var bolt = _battle.Room.EntityFactory.CreateSimulation<ProjectileEntity>(TestBattle.Game.EntityDataset.OfType<ProjectileData>().Single())!;
        (bolt.Team, bolt.Position, bolt.Direction) = (Team.Home, start - offset, offset);
        bolt.Object.Add<KnockBackOnProjectileHit>();
        bolt.Object.Add<KnockBackBehaviour>();

        _battle.State.Add(bolt);
        _battle.Tick(5);

        Assert.Equal(offset.X / 2, target.Position.X - start.X, 0.01f);
    }

    [Fact]
    public void Castle_wall_passes_damage_on_to_its_castle_and_shoots_back()
    {
        var attackers = _battle.With(Team.Home, "swordsman", count: 4, at: "n6").Troops;
        var castle = _battle.Castle(Team.Visitor);
        var hits = 0;
        castle.OnHit.Action += () => hits++;

        _battle.MarchingTo("n6").RunUntil(_ => hits >= 8, within: 15);

        Assert.Equal(hits * attackers[0].AttackingDamage, castle.MaxHealth - castle.Health + castle.TotalScheduledDamage());
        Assert.Contains(attackers, attacker => attacker.Health < attacker.MaxHealth);
    }

    [Theory]
    [InlineData("trebuchet", "n7")]
    [InlineData("catapult", "n6")]
    public void Walls_shoot_at_nearby_soldiers_even_while_siege_engines_attack(string engine, string from)
    {
        var castle = _battle.Castle(Team.Visitor);
        _battle.With(Team.Home, engine, count: 3, at: from).MarchingTo("n6").RunUntil(_ => castle.Health < castle.MaxHealth, within: 15);

        var storming = _battle.With(Team.Home, "swordsman", count: 4, at: "n6").MarchingTo("n6").Run(8).Troops;

        Assert.Contains(storming, soldier => soldier.Health < soldier.MaxHealth);
    }
}
