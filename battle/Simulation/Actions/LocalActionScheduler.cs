using Logging;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Factory;
using Taloran.Shared.Game.Simulation.Core;

namespace Taloran.Shared.Game.Actions;

/// <summary>Adds actions directly to the queue of a battle in the same process.</summary>
public sealed class LocalActionScheduler : BaseActionScheduler, IDisposable
{
    private const string LogTag = "LocalActionScheduler";

    private readonly ITimeline _timeline;
    private readonly Team _simulationTeam;
    private readonly ActionQueue _queue;
    private readonly ActionFactory _factory;

    /// <param name="timeline">The clock that provides the tick of each action.</param>
    /// <param name="simulationTeam">The team that issues the actions.</param>
    /// <param name="localTeam">The same team from the validator's point of view. In a presentation, the player's own team is Home.</param>
    /// <param name="validator">Validates requests before they are issued.</param>
    public LocalActionScheduler(
        ITimeline timeline, Team simulationTeam, Team localTeam, ActionQueue queue, ActionFactory factory, IActionValidator validator)
        : base(validator)
    {
        _timeline = timeline;
        _simulationTeam = simulationTeam;
        LocalTeam = localTeam;
        _queue = queue;
        _factory = factory;
        queue.OnCanceled += Cancel;
        queue.OnExecuted += Confirm;
    }

    /// <summary>Raised for each action that was passed to the queue, even if the queue rejected it immediately.</summary>
    public event Action<IAction>? ActionScheduled;

    /// <summary>Raised when the battle has executed an action of this team.</summary>
    public event Action<IAction>? ActionConfirmed;

    /// <summary>Raised with the reason when the battle has rejected an action of this team.</summary>
    public event Action<IAction, string>? ActionCanceled;

    protected override Team LocalTeam { get; }

    public void Dispose()
    {
        _queue.OnCanceled -= Cancel;
        _queue.OnExecuted -= Confirm;
    }

    protected override void ScheduleMovement(int id, MoveActionData data) =>
        Enqueue("movement", _factory.CreateMoveAction(id, _timeline.Tick, _simulationTeam, data));

    protected override void ScheduleBuild(int id, BuildActionData data) =>
        Enqueue("build", _factory.CreateBuildAction(id, _timeline.Tick, _simulationTeam, data));

    protected override void ScheduleRally(int id, RallyActionData data) =>
        Enqueue("movement", _factory.CreateRallyAction(id, _timeline.Tick, _simulationTeam, data));

    protected override void ScheduleCancelRally(int id, CancelRallyActionData data) =>
        Enqueue("cancel rally", _factory.CreateCancelRallyAction(id, _timeline.Tick, _simulationTeam, data));

    protected override void ScheduleGiveUp(int id, GiveUpActionData data) =>
        Enqueue("give up", _factory.CreateGiveUpAction(id, _timeline.Tick, _simulationTeam, data));

    protected override void ScheduleTierUpgrade(int id, TierUpgradeActionData data) =>
        Enqueue("tier upgrade", _factory.CreateTierUpgradeAction(id, _timeline.Tick, _simulationTeam, data));

    protected override void ScheduleLevelUpgrade(int id, LevelUpgradeActionData data) =>
        Enqueue("level upgrade", _factory.CreateLevelUpgradeAction(id, _timeline.Tick, _simulationTeam, data));

    protected override void ScheduleSpawn(int id, SpawnActionData data) =>
        Enqueue("spawn", _factory.CreateSpawnAction(id, _timeline.Tick, _simulationTeam, data));

    protected override void ScheduleSendMessage(int id, SendMessageActionData data) =>
        Enqueue("send message", _factory.CreateSendMessageAction(id, _timeline.Tick, _simulationTeam, data));

    private void Enqueue(string kind, IAction action)
    {
        _queue.Enqueue(action);
        ActionScheduled?.Invoke(action);
        Logger.LogInfo(LogTag, $"Scheduled {kind} for {_simulationTeam} with id {action.Id}.");
    }

    // Both teams share the queue, and their actions can have the same ids, so the team has to be compared too.
    private void Cancel(IAction action, string reason)
    {
        if (action.Team != _simulationTeam)
            return;
        Logger.LogInfo(LogTag, $"Local simulation canceled {_simulationTeam} action: {action.Id} with reason: {reason}");
        PopSchedule(action.Id)?.Cancel();
        ActionCanceled?.Invoke(action, reason);
    }

    private void Confirm(IAction action)
    {
        if (action.Team != _simulationTeam)
            return;
        PopSchedule(action.Id)?.Confirm();
        ActionConfirmed?.Invoke(action);
    }
}
