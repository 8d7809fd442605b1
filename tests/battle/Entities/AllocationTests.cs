using Engine.Tests;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Util;

namespace Taloran.Battle.Tests.Entities;

public sealed class AllocationTests
{
    [Fact]
    public void Troops_move_and_choose_targets_without_allocating_memory()
    {
        using var world = new TestWorld();
        var terrain = world.Terrain("n1", z: 1, Team.Home);
        var troops = Enumerable.Range(0, 20).Select(i => world.Troop(i % 2 == 0 ? Team.Home : Team.Visitor, i * 0.1f)).ToArray();
        world.March(new Path(new Waypoint(terrain)), troops);
        foreach (var troop in troops)
        {
            foreach (var other in troops)
                troop.AddToView(other);
        }
        // Warm-up: histories and lists must reach their full length first.
        Simulate(Curve<int>.MaxTicks + 10);

        Assert.Equal(0, Allocations.Measure(() => Simulate(20)));

        void Simulate(int ticks)
        {
            for (var tick = 0; tick < ticks; tick++)
            {
                world.Clock.AdvanceTicks(1);
                foreach (var troop in world.State.Get<TroopEntity>())
                {
                    _ = terrain.CanGroup(troop);
                    troop.Position += troop.Team.Orientation() * (tick % 2 - 0.5f);
                    if (CombatUtils.FindTarget(troop) is { } target)
                        troop.OnAttack.Trigger(target.Id);
                }
            }
        }
    }
}
