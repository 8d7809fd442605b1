using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Actions;

public interface ILocalActionValidator
{
    /// <summary>Only lets the player build the given buildings. An empty list lifts this restriction.</summary>
    void AllowBuildings(IEnumerable<BuildingData> buildings);
}

/// <summary>Validates a player's own requests. Tutorials can restrict which buildings the player may build.</summary>
public sealed class LocalActionValidator(EntityDataset entityDataset, State state, PathFinder finder, RulesData rules)
    : ActionValidator(entityDataset, state, finder, rules), ILocalActionValidator
{
    private readonly List<BuildingData> _allowed = [];

    public void AllowBuildings(IEnumerable<BuildingData> buildings)
    {
        _allowed.Clear();
        _allowed.AddRange(buildings);
    }

    public bool Forbidden(BuildingData data) => _allowed.Count > 0 && !_allowed.Contains(data);

    protected override BuildValidation DoBuildValidation(
        Team team, BuildingData data, IHasResources hasResources, TerrainEntity terrain, IHasTier hasTier) =>
        Forbidden(data)
            ? new BuildValidation { Result = BuildValidation.Reason.Forbidden }
            : base.DoBuildValidation(team, data, hasResources, terrain, hasTier);
}
