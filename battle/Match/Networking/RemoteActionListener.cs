using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Factory;
using Taloran.Shared.Game.Networking;
using Taloran.Shared.Game.Simulation.Core;

namespace Taloran.Shared.Game.Actions;

/// <summary>Queues the actions that players send and reports back whether they were executed.</summary>
/// <param name="enableCheats">Whether to accept the cheats that let developers end the battle.</param>
public sealed class RemoteActionListener(INetworkServer server, ActionQueue queue, ActionFactory factory, bool enableCheats) : IDisposable
{
    public void Listen()
    {
        queue.OnCanceled += Cancel;
        queue.OnExecuted += Confirm;
        Register<MoveActionMessage, MoveActionData>(NetworkMessageType.ActionMove, factory.CreateMoveAction);
        Register<BuildActionMessage, BuildActionData>(NetworkMessageType.ActionBuild, factory.CreateBuildAction);
        Register<RallyActionMessage, RallyActionData>(NetworkMessageType.ActionRally, factory.CreateRallyAction);
        Register<CancelRallyActionMessage, CancelRallyActionData>(NetworkMessageType.ActionCancelRally, factory.CreateCancelRallyAction);
        // Other orders are rejected if they arrive too late, but players can always give up.
        Register<GiveUpActionMessage, GiveUpActionData>(
            NetworkMessageType.ActionGiveUp, (id, _, team, data) => factory.CreateGiveUpAction(id, int.MaxValue, team, data));
        Register<TierUpgradeActionMessage, TierUpgradeActionData>(NetworkMessageType.ActionTierUpgrade, factory.CreateTierUpgradeAction);
        Register<LevelUpgradeActionMessage, LevelUpgradeActionData>(NetworkMessageType.ActionLevelUpgrade, factory.CreateLevelUpgradeAction);
        Register<SendMessageActionMessage, SendMessageActionData>(NetworkMessageType.ActionSendMessage, factory.CreateSendMessageAction);
        if (enableCheats)
            Register<CheatActionMessage, CheatActionData>(NetworkMessageType.ActionCheat, factory.CreateCheatAction);
    }

    public void Dispose()
    {
        queue.OnCanceled -= Cancel;
        queue.OnExecuted -= Confirm;
    }

    // Security: takes the team from the connection so that players cannot give orders for the other team.
    private void Register<TMessage, TData>(NetworkMessageType type, Func<int, int, Team, TData, IAction> create)
        where TMessage : ActionMessage<TData>, new() =>
        server.RegisterCustomHandler<TMessage>(type, (connection, message) =>
            queue.Enqueue(create(message.Id, message.Tick, connection.GetTeam(), message.Data)));

    private void Cancel(IAction action, string reason)
    {
        server.SendTo(action.Team, NetworkMessageType.ActionCanceled, new CancelActionMessage { Id = action.Id });
        server.ReportViolation(action.Team, $"{action.GetType().Name}: {reason}");
    }

    private void Confirm(IAction action) =>
        server.SendTo(action.Team, NetworkMessageType.ActionConfirmed, new ConfirmActionMessage { Id = action.Id });
}
