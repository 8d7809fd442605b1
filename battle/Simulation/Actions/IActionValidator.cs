using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Game.Actions;

/// <summary>Checks whether a team may carry out an action now, and if not, why.</summary>
public interface IActionValidator
{
    MovementValidation ValidateMovement(Team team, MoveActionData data);

    RallyValidation ValidateRally(Team team, RallyActionData data);

    CancelRallyValidation ValidateCancelRally(Team team, CancelRallyActionData data);

    BuildValidation ValidateBuild(Team team, BuildActionData data);

    GiveUpValidation ValidateGiveUp(Team team, GiveUpActionData data);

    TierUpgradeValidation ValidateTierUpgrade(Team team, TierUpgradeActionData data);

    LevelUpgradeValidation ValidateLevelUpgrade(Team team, LevelUpgradeActionData data);

    SpawnValidation ValidateSpawn(Team team, SpawnActionData data);

    SendMessageValidation ValidateSendMessage(Team team, SendMessageActionData data);
}

/// <summary>Null object that accepts everything.</summary>
public sealed class NullActionValidator : IActionValidator
{
    public MovementValidation ValidateMovement(Team team, MoveActionData data) => default;

    public RallyValidation ValidateRally(Team team, RallyActionData data) => default;

    public CancelRallyValidation ValidateCancelRally(Team team, CancelRallyActionData data) => default;

    public BuildValidation ValidateBuild(Team team, BuildActionData data) => default;

    public GiveUpValidation ValidateGiveUp(Team team, GiveUpActionData data) => default;

    public TierUpgradeValidation ValidateTierUpgrade(Team team, TierUpgradeActionData data) => default;

    public LevelUpgradeValidation ValidateLevelUpgrade(Team team, LevelUpgradeActionData data) => default;

    public SpawnValidation ValidateSpawn(Team team, SpawnActionData data) => default;

    public SendMessageValidation ValidateSendMessage(Team team, SendMessageActionData data) => default;
}
