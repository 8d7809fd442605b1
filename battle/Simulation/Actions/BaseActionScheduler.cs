/*
 * Takes each kind of request along the same path of validation, registration and issue. A Schedule
 * overload validates for the local team and, if the result converts to true, passes the matching
 * abstract method to Issue, which creates a handle and calls that method with its id. Subclasses
 * implement these methods and call PopSchedule with the same id to get back the handle to confirm
 * or cancel.
 */
using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Game.Actions;

/// <summary>Validates a team's requests and keeps the handles of accepted actions until their results arrive.</summary>
public abstract class BaseActionScheduler(IActionValidator validator) : IActionScheduler
{
    private readonly Dictionary<int, ActionSchedule> _scheduled = [];
    /// <summary>
    /// Numbers the handles from 0 upwards. Refused requests use up no id, because the number is
    /// taken only after validation.
    /// </summary>
    private int _actionId;

    /// <summary>
    /// True from the registration of an action until its handle is popped, so it tells whether any
    /// result is still awaited.
    /// </summary>
    public bool HasSchedule => _scheduled.Count > 0;

    /// <summary>The team for which requests are validated.</summary>
    protected abstract Team LocalTeam { get; }

    /// <summary>
    /// The assignment inside the condition hands the validation back even when the request is
    /// refused, so a caller that gets null finds the reason there. Nothing is registered or issued
    /// in that case.
    /// </summary>
    public ActionSchedule? Schedule(MoveActionData data, ref MovementValidation validation) =>
        (validation = validator.ValidateMovement(LocalTeam, data)) ? Issue(data, ScheduleMovement) : null;

    public ActionSchedule? Schedule(BuildActionData data, ref BuildValidation validation) =>
        (validation = validator.ValidateBuild(LocalTeam, data)) ? Issue(data, ScheduleBuild) : null;

    public ActionSchedule? Schedule(RallyActionData data, ref RallyValidation validation) =>
        (validation = validator.ValidateRally(LocalTeam, data)) ? Issue(data, ScheduleRally) : null;

    public ActionSchedule? Schedule(CancelRallyActionData data, ref CancelRallyValidation validation) =>
        (validation = validator.ValidateCancelRally(LocalTeam, data)) ? Issue(data, ScheduleCancelRally) : null;

    /// <summary>
    /// GiveUpValidation converts to true whatever the validator returns, so this overload does not
    /// return null.
    /// </summary>
    public ActionSchedule? Schedule(GiveUpActionData data, ref GiveUpValidation validation) =>
        (validation = validator.ValidateGiveUp(LocalTeam, data)) ? Issue(data, ScheduleGiveUp) : null;

    public ActionSchedule? Schedule(TierUpgradeActionData data, ref TierUpgradeValidation validation) =>
        (validation = validator.ValidateTierUpgrade(LocalTeam, data)) ? Issue(data, ScheduleTierUpgrade) : null;

    public ActionSchedule? Schedule(LevelUpgradeActionData data, ref LevelUpgradeValidation validation) =>
        (validation = validator.ValidateLevelUpgrade(LocalTeam, data)) ? Issue(data, ScheduleLevelUpgrade) : null;

    public ActionSchedule? Schedule(SpawnActionData data, ref SpawnValidation validation) =>
        (validation = validator.ValidateSpawn(LocalTeam, data)) ? Issue(data, ScheduleSpawn) : null;

    public ActionSchedule? Schedule(SendMessageActionData data, ref SendMessageValidation validation) =>
        (validation = validator.ValidateSendMessage(LocalTeam, data)) ? Issue(data, ScheduleSendMessage) : null;

    protected abstract void ScheduleMovement(int id, MoveActionData data);

    protected abstract void ScheduleBuild(int id, BuildActionData data);

    protected abstract void ScheduleRally(int id, RallyActionData data);

    protected abstract void ScheduleCancelRally(int id, CancelRallyActionData data);

    protected abstract void ScheduleGiveUp(int id, GiveUpActionData data);

    protected abstract void ScheduleTierUpgrade(int id, TierUpgradeActionData data);

    protected abstract void ScheduleLevelUpgrade(int id, LevelUpgradeActionData data);

    protected abstract void ScheduleSpawn(int id, SpawnActionData data);

    protected abstract void ScheduleSendMessage(int id, SendMessageActionData data);

    /// <summary>Removes and returns the handle of an action whose result has arrived. Returns null if the id is unknown.</summary>
    protected ActionSchedule? PopSchedule(int id) => _scheduled.Remove(id, out var schedule) ? schedule : null;

    private ActionSchedule Issue<T>(T data, Action<int, T> issue)
    {
        // Registration comes before the call, so that PopSchedule can already find the handle if
        // the result arrives while issue is still running.
        var schedule = RegisterSchedule();
        issue(schedule.Id, data);
        return schedule;
    }

    private ActionSchedule RegisterSchedule()
    {
        var schedule = new ActionSchedule(_actionId++);
        _scheduled[schedule.Id] = schedule;
        return schedule;
    }
}
