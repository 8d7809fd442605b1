using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Simulation.Behaviours;
using Taloran.Shared.Game.Simulation.Core;

namespace Taloran.Shared.Game.Actions;

/// <summary>Pays for the next tier and starts researching it.</summary>
public sealed class TierUpgradeAction(
    int id, int tick, Team team, TierUpgradeActionData data, IActionValidator validator, SimulationState state) : BaseAction(id, tick, team)
{
    public override bool Validate() => validator.ValidateTierUpgrade(Team, data);

    public override void Execute()
    {
        if (state.FindPlayer(Team) is { } player && player.RemoveResource(player.TierUpgradeCost))
            player.GetComponent<TierUpgradeBehaviour>()?.RequestUpgrade();
    }

    public override string AsText() => "TierUpgradeAction";
}
