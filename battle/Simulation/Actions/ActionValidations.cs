/*
 * Carries the answer to whether an action may go ahead and, if not, why. Except in
 * GiveUpValidation, a null Result means valid, so the conversion to bool is just a null check and
 * a default value counts as valid. The other kinds have their own Reason enums, in which BadFormat
 * covers requests that are refused without a more specific reason. ActionValidator fills the
 * records in, and BaseActionScheduler branches on the conversion.
 */
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Actions;

// Each record is the result of validating one kind of action. It converts to true if the action is valid. Otherwise, its
// properties contain the reason.

public interface IActionValidation<T> where T : IActionValidation<T>
{
    /// <summary>
    /// Being static abstract, the conversion must exist on each record, so generic code can use a T
    /// directly as a condition.
    /// </summary>
    static abstract implicit operator bool(T validation);
}

public readonly record struct MovementValidation(MovementValidation.Reason? Result) : IActionValidation<MovementValidation>
{
    public static implicit operator bool(MovementValidation validation) => validation.Result == null;

    public enum Reason
    {
        BadFormat,
    }
}

/// <summary>
/// Result alone decides the outcome. Apart from BuildingData and Terrain, the other properties hold
/// the details of one reason each and keep their defaults otherwise: a refusal with MaxUnitsReached
/// sets MaxUnits and leaves MaxSlots and MaxPerType at 0.
/// </summary>
public readonly record struct BuildValidation : IActionValidation<BuildValidation>
{
    public enum Reason
    {
        NotControlled,
        NotEnoughResources,
        NoResourceToCollect,
        MaxSlotsReached,
        MaxTypeReached,
        MaxUnitsReached,
        TierLocked,
        Forbidden,
        BadFormat,
    }

    /// <summary>
    /// ActionValidator leaves this null with BadFormat, even if only another part of the order
    /// could not be resolved.
    /// </summary>
    public BuildingData? BuildingData { get; init; }

    /// <summary>The first resource that the team does not have enough of, with the current and the required amount.</summary>
    public MissingResource? MissingResource { get; init; }

    public int MaxPerType { get; init; }

    public int MaxUnits { get; init; }

    public int MaxSlots { get; init; }

    /// <summary>
    /// Meaningful only with TierLocked; otherwise it holds the default tier, which says nothing
    /// about the building.
    /// </summary>
    public Tier RequiredTier { get; init; }

    public Resource RequestedResource { get; init; }

    public TerrainEntity? Terrain { get; init; }

    public Reason? Result { get; init; }

    public static implicit operator bool(BuildValidation validation) => validation.Result == null;
}

public readonly record struct RallyValidation(RallyValidation.Reason? Result) : IActionValidation<RallyValidation>
{
    public static implicit operator bool(RallyValidation validation) => validation.Result == null;

    public enum Reason
    {
        BadFormat,
    }
}

public readonly record struct CancelRallyValidation(CancelRallyValidation.Reason? Result) : IActionValidation<CancelRallyValidation>
{
    public static implicit operator bool(CancelRallyValidation validation) => validation.Result == null;

    public enum Reason
    {
        BadFormat,
    }
}

/// <summary>Giving up is always valid.</summary>
public readonly record struct GiveUpValidation : IActionValidation<GiveUpValidation>
{
    public static implicit operator bool(GiveUpValidation _) => true;
}

/// <summary>
/// MissingResource accompanies NotEnoughResources and stays null for the other reasons.
/// </summary>
public readonly record struct TierUpgradeValidation(TierUpgradeValidation.Reason? Result, MissingResource? MissingResource = null)
    : IActionValidation<TierUpgradeValidation>
{
    public static implicit operator bool(TierUpgradeValidation validation) => validation.Result == null;

    public enum Reason
    {
        AlreadyInProgress,
        ReachedMaxTier,
        NotEnoughResources,
        BadFormat,
    }
}

public readonly record struct LevelUpgradeValidation(LevelUpgradeValidation.Reason? Result, MissingResource? MissingResource = null)
    : IActionValidation<LevelUpgradeValidation>
{
    public static implicit operator bool(LevelUpgradeValidation validation) => validation.Result == null;

    public enum Reason
    {
        ReachedMaxLevel,
        NotEnoughResources,
        BadFormat,
    }
}

public readonly record struct SpawnValidation(SpawnValidation.Reason? Result) : IActionValidation<SpawnValidation>
{
    public static implicit operator bool(SpawnValidation validation) => validation.Result == null;

    public enum Reason
    {
        BadFormat,
    }
}

public readonly record struct SendMessageValidation(SendMessageValidation.Reason? Result) : IActionValidation<SendMessageValidation>
{
    public static implicit operator bool(SendMessageValidation validation) => validation.Result == null;

    public enum Reason
    {
        BadFormat,
    }
}
