using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Simulation.Behaviours;
using Taloran.Shared.Game.Simulation.Core;

namespace Taloran.Shared.Game.Actions;

/// <summary>A cheat for developers, which ends the battle.</summary>
public sealed class CheatAction(int id, int tick, Team team, CheatActionData data, SimulationState state) : BaseAction(id, tick, team)
{
    public override bool Validate() => true;

    public override void Execute()
    {
        var referee = state.FindReferee()?.GetComponent<RefereeBehaviour>();
        if (data.Type == CheatType.ForceWin)
            referee?.ForceWin(Team);
        else if (data.Type == CheatType.ForceTimeout)
            referee?.ForceTimeout();
    }

    public override string AsText() => $"CheatAction: {data.Type}";
}
