using Engine.Content;
using Taloran.Shared.Game.Entities;

namespace Taloran.Shared.Game.Data;

public sealed class TerrainData : EntityData
{
    /// <summary>The radius of the area where troops gather.</summary>
    [AuthoredRange(0.1, 100)]
    public float Radius { get; init; } = 1;

    /// <summary>The distance from the centre within which troops can conquer the terrain.</summary>
    [AuthoredRange(0.1, 100)]
    public float ConquestRadius { get; init; } = 1;

    /// <summary>How long a team must dominate the terrain to conquer it, in seconds.</summary>
    [AuthoredRange(0.1, 1000)]
    public float ConquestRequiredTime { get; init; } = 0.5f;

    [AuthoredRange(0, 100)]
    public float FieldOfView { get; init; } = 1;

    protected override bool IsValidPrefab(Template template) => template.Has<TerrainEntity>();
}
