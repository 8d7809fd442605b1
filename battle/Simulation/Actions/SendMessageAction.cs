using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Simulation.Core;

namespace Taloran.Shared.Game.Actions;

/// <summary>Sends a message to the other team.</summary>
public sealed class SendMessageAction(
    int id, int tick, Team team, SendMessageActionData data, IActionValidator validator, SimulationState state) : BaseAction(id, tick, team)
{
    public override bool Validate() => validator.ValidateSendMessage(Team, data);

    public override void Execute() => state.FindOneByTeam<IMessenger>(Team)?.OnSendMessage.Trigger(data.Message);

    public override string AsText() => $"SendMessageAction: {data.Message}";
}
