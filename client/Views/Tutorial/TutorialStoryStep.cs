using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;

namespace Taloran.Client.Views.Tutorial;

/// <summary>
/// One step of a story: what it shows, what it waits for, and which step is next. Functions return null to stay in the step.
/// </summary>
public sealed class TutorialStoryStep<T> where T : struct, Enum
{
    /// <summary>Called shortly after the step starts, unless the step has ended by then.</summary>
    public Action? Begin { get; init; }

    /// <summary>Called in every frame of the step.</summary>
    public Action? Loop { get; init; }

    /// <summary>Called in every frame to get the next step.</summary>
    public Func<T?>? Check { get; init; }

    /// <summary>Called when the player has ordered a building, to get the next step.</summary>
    public Func<BuildingData, TerrainEntity, T?>? Built { get; init; }

    /// <summary>Called when the player has sent troops to a terrain, to get the next step.</summary>
    public Func<TerrainEntity, T?>? Sent { get; init; }

    /// <summary>Called when the step ends.</summary>
    public Action? End { get; init; }

    /// <summary>
    /// Whether the battlefield and the HUD's buttons ignore touches during this step. An open build menu can still be used.
    /// </summary>
    public bool LocksField { get; init; }
}
