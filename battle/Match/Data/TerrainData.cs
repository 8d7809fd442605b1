namespace Taloran.Shared.Game.Data;

public sealed class TerrainData : EntityData
{
    /// <summary>How far from the centre troops gather.</summary>
    public float Radius { get; init; } = 1;

    /// <summary>How near to the centre conquerors must be.</summary>
    public float ConquestRadius { get; init; } = 1;

    /// <summary>The seconds for which they must hold it alone.</summary>
    public float ConquestRequiredTime { get; init; } = 0.5f;

    public float FieldOfView { get; init; } = 1;
}
