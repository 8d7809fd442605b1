using Engine.Content;
using Taloran.Shared.Game.Entities;

namespace Taloran.Shared.Game.Data;

public sealed class TerrainData : EntityData
{
    /// <summary>How far from the centre troops gather.</summary>
    [AuthoredRange(0.1, 100)]
    public float Radius { get; init; } = 1;

    /// <summary>How near to the centre conquerors must be.</summary>
    [AuthoredRange(0.1, 100)]
    public float ConquestRadius { get; init; } = 1;

    /// <summary>The seconds for which they must hold it alone.</summary>
    [AuthoredRange(0.1, 1000)]
    public float ConquestRequiredTime { get; init; } = 0.5f;

    [AuthoredRange(0, 100)]
    public float FieldOfView { get; init; } = 1;

    protected override bool IsValidPrefab(Template template) => template.Has<TerrainEntity>();
}
