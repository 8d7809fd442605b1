using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Simulation.Core;

namespace Taloran.Shared.Game.Actions;

/// <summary>Tells the referee that a team gives up.</summary>
public sealed class GiveUpAction(
    int id, int tick, Team team, GiveUpActionData data, IActionValidator validator, SimulationState state) : BaseAction(id, tick, team)
{
    public override bool Validate() => validator.ValidateGiveUp(Team, data);

    public override void Execute()
    {
        if (state.FindReferee() is { } referee)
            referee.QuitterTeam = Team;
    }

    public override string AsText() => "GiveUpAction";
}
