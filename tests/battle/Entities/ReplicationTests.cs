using System.Numerics;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Util;

namespace Taloran.Battle.Tests.Entities;

public sealed class ReplicationTests
{
    /// <summary>The order of the properties is part of the protocol between server and clients.</summary>
    [Theory]
    [InlineData(typeof(BarrackEntity), "spawnTime spawnCount onSpawn team position health visibilityMask onHit direction id onWillDestroy")]
    [InlineData(typeof(CollectorEntity), "collectionTime onCollect team position health visibilityMask onHit direction id onWillDestroy")]
    [InlineData(typeof(TowerEntity), "maxHealth towerStatus direction constructionElapsedTime onFinishConstruction onAttack onShoot"
        + " team position health visibilityMask onHit direction id onWillDestroy")]
    [InlineData(typeof(CastleEntity), "team position health onHit id onWillDestroy")]
    [InlineData(typeof(CastleWallEntity), "team onAttack onHit onShoot position id onWillDestroy")]
    [InlineData(typeof(DynamicGroupEntity), "id onWillDestroy")]
    [InlineData(typeof(PlayerEntity), "team gold food tier requestedTier tierUpgradeTime onTierUpgrade onTierUpgradeStart onSendMessage id onWillDestroy")]
    [InlineData(typeof(ProjectileEntity), "team position direction attackingDamage targetId onShooted onHitTarget id onWillDestroy")]
    [InlineData(typeof(RefereeEntity), "onFinished timedOut winnerTeam quitterTeam id onWillDestroy")]
    [InlineData(typeof(ResourceGeneratorEntity), "team collectionTime collectionDuration collectionResource onCollect id onWillDestroy")]
    [InlineData(typeof(TerrainEntity), "nodeId position controllingTeam visibilityMask resources slotsOffset homeRallyTo visitorRallyTo onConquer id onWillDestroy")]
    [InlineData(typeof(TroopEntity), "team position health troopStatus direction previousWaypoint nextWaypoint visibilityMask onHit onExplosion onAttack onShoot id onWillDestroy")]
    [InlineData(typeof(VisibilityEntity), "fieldOfView team id onWillDestroy")]
    public void Entity_properties_are_replicated_in_a_fixed_order(Type type, string names) =>
        Assert.Equal(names, string.Join(' ', PropertyMetadata.Filter(type).Select(property => property.Name)));

    [Fact]
    public void Replicated_troop_is_mirrored_for_the_visitor_team()
    {
        using var world = new TestWorld();
        var troop = world.Troop(Team.Visitor, z: 30);
        troop.Position = new Vector3(1, 0.5f, 30);
        troop.Direction = new Vector3(1, 0.5f, -2);
        troop.NextWaypoint = new Vector3(0, 0, 17.25f);
        troop.VisibilityMask = 1 | 2;
        var presented = world.Create<TroopEntity>(troop.Data, readOnly: true);

        troop.Properties.Replicate(presented.Properties, Team.Visitor, all: true);

        Assert.Equal(Team.Home, presented.Team);
        Assert.Equal(new Vector3(-1, 0.5f, 4.5f), presented.Position);
        Assert.Equal(new Vector3(-1, -0.5f, 2), presented.Direction);
        Assert.Equal(new Vector3(0, 0, 17.25f), presented.NextWaypoint);
        Assert.Null(presented.PreviousWaypoint);
        Assert.Equal(1 | 4, presented.VisibilityMask);
        Assert.Equal(troop.Id, presented.Id);
    }

    [Fact]
    public void Property_is_replicated_only_if_its_value_has_changed()
    {
        using var world = new TestWorld();
        var troop = world.Troop(Team.Home, z: 1);
        var presented = world.Create<TroopEntity>(troop.Data, readOnly: true);
        troop.Properties.Replicate(presented.Properties, Team.Home, all: true);

        troop.Health = 100;
        Assert.Equal(0u, troop.Properties.Dirty);
        troop.Health = 40;
        troop.Health = 30;
        presented.Health = 77;
        Assert.Equal(1u << 2, troop.Properties.Dirty);
        troop.Properties.Replicate(presented.Properties, Team.Home);

        Assert.Equal(30, presented.Health);
        Assert.Equal(0u, troop.Properties.Dirty);
    }

    [Theory]
    [InlineData(Team.Home)]
    [InlineData(Team.Visitor)]
    public void Building_slots_are_mirrored_for_the_visitor_team(Team owner)
    {
        using var world = new TestWorld();
        var terrain = world.Terrain("n1", z: 5, owner, x: 2);
        var presented = world.Create<TerrainEntity>(terrain.Data, readOnly: true);

        terrain.Properties.Replicate(presented.Properties, Team.Visitor, all: true);

        Assert.Equal(terrain.Slots.Select(Utils.ReflectPositionOnCenter), presented.Slots);
    }
}
