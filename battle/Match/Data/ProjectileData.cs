namespace Taloran.Shared.Game.Data;

public sealed class ProjectileData : EntityData
{
    public float Speed { get; init; }

    /// <summary>The whole seconds after which the projectile vanishes.</summary>
    public int TimeToLive { get; init; }

    /// <summary>How far it flies.</summary>
    public float MaxDistance { get; init; }
}
