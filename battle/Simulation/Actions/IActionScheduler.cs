namespace Taloran.Shared.Game.Actions;

/// <summary>
/// Issues the actions of a side. Each is validated immediately. If it is rejected, the method returns null, and the validation
/// contains the reason.
/// </summary>
public interface IActionScheduler
{
    /// <summary>Whether the battle has yet to execute or reject an issued action.</summary>
    bool HasSchedule { get; }

    ActionSchedule? Schedule(MoveActionData data, ref MovementValidation validation);

    ActionSchedule? Schedule(BuildActionData data, ref BuildValidation validation);

    ActionSchedule? Schedule(RallyActionData data, ref RallyValidation validation);

    ActionSchedule? Schedule(CancelRallyActionData data, ref CancelRallyValidation validation);

    ActionSchedule? Schedule(GiveUpActionData data, ref GiveUpValidation validation);

    ActionSchedule? Schedule(TierUpgradeActionData data, ref TierUpgradeValidation validation);

    ActionSchedule? Schedule(LevelUpgradeActionData data, ref LevelUpgradeValidation validation);

    /// <summary>
    /// Puts troops on the field without a barrack, for tutorial battles. These run on the player's device: a scheduler that
    /// sends its actions to a server throws.
    /// </summary>
    ActionSchedule? Schedule(SpawnActionData data, ref SpawnValidation validation);

    ActionSchedule? Schedule(SendMessageActionData data, ref SendMessageValidation validation);
}
