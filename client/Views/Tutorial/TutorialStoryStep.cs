using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;

namespace Taloran.Client.Views.Tutorial;

/// <summary>One step of a story: what it shows, what it waits for, and which step comes next. Whoever answers null stays in it.</summary>
public sealed class TutorialStoryStep<T> where T : struct, Enum
{
    /// <summary>Called when the step begins.</summary>
    public Action? Begin { get; init; }

    /// <summary>Called in every frame of the step.</summary>
    public Action? Loop { get; init; }

    /// <summary>Asked in every frame for the next step.</summary>
    public Func<T?>? Check { get; init; }

    /// <summary>Asked for the next step when the player has ordered a building.</summary>
    public Func<BuildingData, TerrainEntity, T?>? Built { get; init; }

    /// <summary>Asked for the next step when the player has sent troops to a terrain.</summary>
    public Func<TerrainEntity, T?>? Sent { get; init; }

    /// <summary>Called when the step is left.</summary>
    public Action? End { get; init; }

    /// <summary>Whether the battlefield takes no touches meanwhile. Menus that are open can still be used.</summary>
    public bool LocksField { get; init; }
}
