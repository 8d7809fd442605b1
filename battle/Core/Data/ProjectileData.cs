using Engine.Content;
using Taloran.Shared.Game.Entities;

namespace Taloran.Shared.Game.Data;

public sealed class ProjectileData : EntityData
{
    [Authored, AuthoredRange(0.1, 1000)]
    public float Speed { get; init; }

    /// <summary>The number of whole seconds after which the projectile disappears.</summary>
    [Authored, AuthoredRange(1, int.MaxValue)]
    public int TimeToLive { get; init; }

    /// <summary>The distance after which the projectile disappears.</summary>
    [Authored, AuthoredRange(0.1, 1000)]
    public float MaxDistance { get; init; }

    protected override bool IsValidPrefab(Template template) => template.Has<ProjectileEntity>();
}
