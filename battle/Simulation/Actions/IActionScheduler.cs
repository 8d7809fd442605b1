namespace Taloran.Shared.Game.Actions;

/// <summary>
/// Issues a team's actions. Each method validates its action immediately. If the action is invalid, the method returns null, and
/// the validation contains the reason.
/// </summary>
public interface IActionScheduler
{
    /// <summary>Whether any issued action is still waiting for its result.</summary>
    bool HasSchedule { get; }

    ActionSchedule? Schedule(MoveActionData data, ref MovementValidation validation);

    ActionSchedule? Schedule(BuildActionData data, ref BuildValidation validation);

    ActionSchedule? Schedule(RallyActionData data, ref RallyValidation validation);

    ActionSchedule? Schedule(CancelRallyActionData data, ref CancelRallyValidation validation);

    ActionSchedule? Schedule(GiveUpActionData data, ref GiveUpValidation validation);

    ActionSchedule? Schedule(TierUpgradeActionData data, ref TierUpgradeValidation validation);

    ActionSchedule? Schedule(LevelUpgradeActionData data, ref LevelUpgradeValidation validation);

    /// <summary>Puts troops on the field without a barracks, for tutorial battles. Throws if the battle runs on a server.</summary>
    ActionSchedule? Schedule(SpawnActionData data, ref SpawnValidation validation);

    ActionSchedule? Schedule(SendMessageActionData data, ref SendMessageValidation validation);
}
