using Engine.Content;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Util;

namespace Taloran.Shared.Game.Simulation.Bots;

/// <summary>Builds and attacks at random. Meant for experiments, so no match uses this bot.</summary>
public sealed class DumbBotBehaviour : BotBehaviour
{
    private const float ActivityChance = 0.95f;

    /// <summary>The buildings to choose from.</summary>
    [Authored]
    private BuildingData[] _buildingData = [];

    [Authored]
    private float _decisionInterval;

    protected override float DecisionInterval => _decisionInterval;

    protected override void MakeDecision()
    {
        if (!FlipCoin(ActivityChance))
            return;
        var controlled = State.FindByTeam<TerrainEntity>(PlayerTeam).ToList();
        Build(controlled);
        Advance(controlled);
    }

    private void Build(List<TerrainEntity> controlled) => TryBuildAt(_buildingData.RandomElement(), controlled.RandomElement());

    private void Advance(List<TerrainEntity> controlled)
    {
        if (SelectAttackers(controlled) is { } attackers)
            TryMoveTo(attackers, SelectFrontierTerrain(controlled));
    }

    /// <summary>Returns a random terrain that the bot could conquer next. Terrains with several roads to the bot's own are more likely.</summary>
    private TerrainEntity? SelectFrontierTerrain(List<TerrainEntity> controlled) => controlled
        .SelectMany(terrain => Finder.Graph.Get(terrain.NodeId).Edges)
        .Select(edge => Finder.Get(edge.To).Terrain)
        .Where(terrain => terrain != null && terrain.ControllingTeam != PlayerTeam)
        .ToList()
        .RandomElement();

    /// <summary>Returns the troops on the first of the bot's terrains that has any, or null.</summary>
    private List<TroopEntity>? SelectAttackers(List<TerrainEntity> controlled) => controlled
        .Select(terrain => State.Find<TroopEntity>(terrain.Contains).ToList())
        .FirstOrDefault(static troops => troops.Count > 0);
}
