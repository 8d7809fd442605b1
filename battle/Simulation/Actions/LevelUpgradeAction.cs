using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Simulation.Core;

namespace Taloran.Shared.Game.Actions;

/// <summary>Pays for the next level of one of the team's buildings and upgrades the building.</summary>
public sealed class LevelUpgradeAction(
    int id, int tick, Team team, LevelUpgradeActionData data, IActionValidator validator, SimulationState state) : BaseAction(id, tick, team)
{
    public override bool Validate() => validator.ValidateLevelUpgrade(Team, data);

    public override void Execute()
    {
        if (state.FindPlayer(Team) is { } player
            && state.Get<IUpgradable>(data.Id) is { } upgradable
            && player.RemoveResource(upgradable.UpgradeCost))
        {
            upgradable.Upgrade();
        }
    }

    public override string AsText() => $"LevelUpgradeAction: {data.Id}";
}
