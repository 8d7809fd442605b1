using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Actions;

// Each record answers for one kind of action: it is true when no reason speaks against the action,
// and its other values explain the reason they go with.

public readonly record struct MovementValidation(MovementValidation.Reason? Result)
{
    public static implicit operator bool(MovementValidation validation) => validation.Result == null;

    public enum Reason
    {
        BadFormat,
    }
}

public readonly record struct BuildValidation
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

    public BuildingData? BuildingData { get; init; }

    /// <summary>What the side holds and needs of the first resource it lacks.</summary>
    public MissingResource? MissingResource { get; init; }

    public int MaxPerType { get; init; }

    public int MaxUnits { get; init; }

    public int MaxSlots { get; init; }

    public Tier RequiredTier { get; init; }

    public Resource RequestedResource { get; init; }

    public TerrainEntity? Terrain { get; init; }

    public Reason? Result { get; init; }

    public static implicit operator bool(BuildValidation validation) => validation.Result == null;
}

public readonly record struct RallyValidation(RallyValidation.Reason? Result)
{
    public static implicit operator bool(RallyValidation validation) => validation.Result == null;

    public enum Reason
    {
        BadFormat,
    }
}

public readonly record struct CancelRallyValidation(CancelRallyValidation.Reason? Result)
{
    public static implicit operator bool(CancelRallyValidation validation) => validation.Result == null;

    public enum Reason
    {
        BadFormat,
    }
}

/// <summary>Giving up is never refused.</summary>
public readonly record struct GiveUpValidation
{
    public static implicit operator bool(GiveUpValidation _) => true;
}

public readonly record struct TierUpgradeValidation(TierUpgradeValidation.Reason? Result, MissingResource? MissingResource = null)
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
{
    public static implicit operator bool(LevelUpgradeValidation validation) => validation.Result == null;

    public enum Reason
    {
        ReachedMaxLevel,
        NotEnoughResources,
        BadFormat,
    }
}

public readonly record struct SpawnValidation(SpawnValidation.Reason? Result)
{
    public static implicit operator bool(SpawnValidation validation) => validation.Result == null;

    public enum Reason
    {
        BadFormat,
    }
}

public readonly record struct SendMessageValidation(SendMessageValidation.Reason? Result)
{
    public static implicit operator bool(SendMessageValidation validation) => validation.Result == null;

    public enum Reason
    {
        BadFormat,
    }
}
