using Engine.Content;
using Taloran.Shared.Game.Entities;

namespace Taloran.Shared.Game.Data;

public sealed class ProjectileData : EntityData
{
    [Authored, AuthoredRange(0.1, 1000)]
    public float Speed { get; init; }

    /// <summary>The whole seconds after which the projectile vanishes.</summary>
    [Authored, AuthoredRange(1, int.MaxValue)]
    public int TimeToLive { get; init; }

    /// <summary>How far it flies.</summary>
    [Authored, AuthoredRange(0.1, 1000)]
    public float MaxDistance { get; init; }

    protected override bool IsValidPrefab(Template template) => template.Has<ProjectileEntity>();
}
