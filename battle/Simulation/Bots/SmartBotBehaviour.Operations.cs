using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Util;

namespace Taloran.Shared.Game.Simulation.Bots;

public sealed partial class SmartBotBehaviour
{
    private const int HomelandWeight = 5;

    private Deck Deck => Profile!.Deck;

    /// <summary>Returns one of the buildings that the bot's tier allows, or null if there are none or any is too expensive.</summary>
    private T? SelectPreferred<T>(IEnumerable<T> buildings) where T : BuildingData
    {
        var eligible = buildings.Where(building => Player.HasTier(building.RequiredTier)).ToList();
        return eligible.TrueForAll(building => Player.HasResource(building.Cost))
            ? eligible.RandomWeightedElement(static building => building.RequiredTier switch
            {
                Tier.Tier2 => 3,
                Tier.Tier3 => 5,
                _ => 1,
            })
            : null;
    }

    private BuildingData? SelectCounter(Composition composition)
    {
        var features = FindFeatures(composition);
        return SelectPreferred(Deck.BuildingCards
            .Select(static card => card.CardData.Data)
            .Where(building => building.CounterFeatures.Length > 0 && building.CounterFeatures.All(features.Contains)));
    }

    /// <summary>Builds something effective against one of the scouted armies, on that army's destination or next to it.</summary>
    private bool CounterArmy()
    {
        if (!FlipCoin(_strategy.CounterChance))
            return false;
        var threat = _scoutedCompositions.RandomWeightedElement(scouted => InitialTerrains.Contains(scouted.Target) ? HomelandWeight : 1);
        if (threat == null || SelectCounter(threat) is not { } building)
            return false;
        if (!FindAdjacentTerrains(threat.Target).Append(threat.Target).Randomize().Any(site => TryBuildAt(building, site)))
            return false;
        _scoutedCompositions.Clear();
        return true;
    }

    private bool TryGrowEconomy(List<TerrainEntity> candidates)
    {
        // Early exit: looking for a site is slow, and most of the time the bot cannot pay for a collector.
        var affordable = Deck.CollectorCards.Select(static card => card.CardData.CollectorData).Where(data => Player.HasResource(data.Cost)).ToList();
        return affordable.Count > 0 && candidates.Exists(terrain => TryBuildAt(affordable.Find(data => CanBuildAt(data, terrain)), terrain));
    }

    private bool TryUpgradeEconomy(List<TerrainEntity> candidates) =>
        candidates.Exists(terrain => TryUpgrade(terrain.FindBuildings<CollectorEntity>().FirstOrDefault()));

    private bool TryGrowArmy(List<TerrainEntity> candidates)
    {
        if (SelectPreferred(Deck.BarrackCards.Select(static card => card.CardData.BarrackData)) is not { } barrack)
            return false;
        IEnumerable<TerrainEntity> sites = candidates;
        if (FlipCoin(_strategy.ReinforceArmyChance))
            sites = candidates.OrderByDescending(static terrain => terrain.FindBuildings<BarrackEntity>().Count() + terrain.Troops.Count);
        var siege = barrack.SpawnEntity.ExclusiveTargets.Any(static target => target is EntityClass.Building or EntityClass.Castle);
        return sites.Any(terrain => !(siege && InitialTerrains.Contains(terrain)) && TryBuildAt(barrack, terrain));
    }

    private bool TryProtect(List<TerrainEntity> candidates)
    {
        foreach (var terrain in candidates.OrderByDescending(static terrain => terrain.FindBuildings().Count()))
        {
            BuildingData? building = Deck.TowerCards
                .Select(static card => card.CardData.TowerData)
                .Where(tower => CanBuildAt(tower, terrain))
                .RandomElement();
            building ??= SelectPreferred(Deck.BarrackCards
                .Select(static card => card.CardData.BarrackData)
                .Where(static barrack => barrack.SpawnEntity.ExclusiveTargets.Length == 0));
            if (TryBuildAt(building, terrain))
                return true;
        }
        return false;
    }

    private bool TryDefend(IEnumerable<TerrainEntity> terrains) => terrains.Any(TryDefendTerrain);

    /// <summary>Sends the bot's troops from neighbouring terrains to the given terrain.</summary>
    private bool TryDefendTerrain(TerrainEntity terrain)
    {
        var moved = false;
        foreach (var neighbour in FindAdjacentTerrains(terrain))
            moved |= TryMoveTo([.. neighbour.Troops], terrain);
        return moved;
    }

    /// <summary>For each terrain with enough troops, sends them to a neighbouring terrain closer to the enemy's castle.</summary>
    private bool TryMoveArmy(List<TerrainEntity> candidates)
    {
        var moved = false;
        foreach (var terrain in candidates)
        {
            if (terrain.Troops.Count >= _strategy.MinTroopsToMove)
                moved |= TryMoveTo([.. terrain.Troops], FindForwardTerrains(terrain).RandomElement());
        }
        return moved;
    }

    private IEnumerable<TerrainEntity> FindAdjacentTerrains(TerrainEntity from) =>
        Finder.Graph.Get(from.NodeId).AdjacentNodes.Select(node => Finder.Get(node).Terrain!);

    /// <summary>Returns the neighbouring terrains that are fewer steps away from the enemy's castle.</summary>
    private IEnumerable<TerrainEntity> FindForwardTerrains(TerrainEntity from)
    {
        var graph = Finder.Graph;
        var node = graph.Get(from.NodeId);
        var reference = graph.GetClosestPathToEnemyCastle(PlayerTeam, node)?.Length;
        return node.AdjacentNodes
            .Where(adjacent => graph.GetClosestPathToEnemyCastle(PlayerTeam, adjacent)?.Length < reference)
            .Select(adjacent => Finder.Get(adjacent).Terrain!);
    }
}
