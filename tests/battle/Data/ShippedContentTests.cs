/*
 * Checks rules of the real game content that span several entries, such as unique hashes and the
 * mix of maps in an arena. The tests share one GameData, loaded once for the class. The entity
 * test also builds a simulation world in an engine host and creates entities through a factory
 * that uses the world's clock.
 */
using Engine;
using Engine.Content;
using Logging;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Factory;
using Taloran.Shared.Game.Simulation;

namespace Taloran.Battle.Tests.Data;

/// <summary>Tests the content that is part of the game. Most errors in it are already found when it is loaded.</summary>
public class ShippedContentTests
{
    /// <summary>
    /// If loading throws, the type initializer fails, and the tests that read this field fail with
    /// it.
    /// </summary>
    public static readonly GameData Game = GameData.Load();

    [Fact]
    public void Each_shipped_entity_is_created_from_its_template_without_warnings()
    {
        using var host = new EngineHost(new HostSettings { Log = new Log(null) });
        using var hostScope = host.Enter();
        var lines = new List<string>();
        // Subscribed before anything is instantiated and without a filter, so a single log entry
        // of any level fails the test.
        host.Log.Received += entry => lines.Add(entry.Text);
        var world = host.Instantiate(Game.SimulationPrefab).Get<SimulationWorld>()!;
        var factory = new EntityFactory(Game.EntityDataset, world.Clock);

        Assert.All(Game.EntityDataset, data => Assert.NotNull(factory.CreateSimulation<Entity>(data)));
        Assert.NotNull(factory.CreateSimulation<DynamicGroupEntity>());
        Assert.NotNull(factory.CreateSimulation<ResourceGeneratorEntity>());
        Assert.NotNull(factory.CreateSimulation<VisibilityEntity>());
        Assert.Empty(lines);
        // Equal counts mean that no two entities share a hash.
        Assert.Equal(Game.EntityDataset.Count, Game.EntityDataset.Select(data => data.Hash).Distinct().Count());
    }

    /// <summary>
    /// Excluded cards are skipped, and the key is passed as the message so that a failure names the
    /// card.
    /// </summary>
    [Fact]
    public void Building_cards_shown_to_players_have_a_normal_and_an_inactive_image() =>
        Assert.All(
            Game.CardDataset.OfType<BuildingCardData>().Where(static card => !card.Exclude),
            card => Assert.True(card is { Frame: not null, InactiveFrame: not null }, card.Key));

    [Fact]
    public void Maps_in_an_arena_share_a_skin_but_have_at_least_three_layouts() => Assert.All(Enumerable.Range(1, 5), static arena =>
    {
        var maps = Game.MapDataset.Where(map => map.Arena == arena).ToList();
        // Distinct layouts can't outnumber the maps, so the lower bound of 3 is the one that
        // matters. An arena with fewer than three maps fails too.
        Assert.InRange(maps.DistinctBy(static map => map.Layout).Count(), 3, maps.Count);
        Assert.Single(maps.DistinctBy(static map => map.Skin));
        Assert.All(maps, static map => Assert.NotNull(map.Ground));
    });
}
