using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Game.Entities.Interfaces;

/// <summary>An entity that damages nearby enemies when it dies.</summary>
public interface IExplosible : ITarget
{
    float ExplosionRadius { get; }

    int ExplosionDamage { get; }

    ITrigger OnExplosion { get; }
}
