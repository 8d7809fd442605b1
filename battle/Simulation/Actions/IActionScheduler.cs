namespace Taloran.Shared.Game.Actions;

/// <summary>
/// How a side issues actions: each is validated at once, and null comes back for one that is refused,
/// with the reason in the validation.
/// </summary>
public interface IActionScheduler
{
    /// <summary>Whether an issued action still waits for its verdict.</summary>
    bool HasSchedule { get; }

    ActionSchedule? Schedule(MoveActionData data, ref MovementValidation validation);

    ActionSchedule? Schedule(BuildActionData data, ref BuildValidation validation);

    ActionSchedule? Schedule(RallyActionData data, ref RallyValidation validation);

    ActionSchedule? Schedule(CancelRallyActionData data, ref CancelRallyValidation validation);

    ActionSchedule? Schedule(GiveUpActionData data, ref GiveUpValidation validation);

    ActionSchedule? Schedule(TierUpgradeActionData data, ref TierUpgradeValidation validation);

    ActionSchedule? Schedule(LevelUpgradeActionData data, ref LevelUpgradeValidation validation);

    /// <summary>Puts troops on the field without a barrack, as lessons do. They are fought on the player's device: a scheduler that sends its actions to a server throws.</summary>
    ActionSchedule? Schedule(SpawnActionData data, ref SpawnValidation validation);

    ActionSchedule? Schedule(SendMessageActionData data, ref SendMessageValidation validation);
}
