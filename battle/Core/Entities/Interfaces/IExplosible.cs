using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Game.Entities.Interfaces;

/// <summary>An entity that can damage nearby enemies when it dies.</summary>
public interface IExplosible : ITarget
{
    float ExplosionRadius { get; }

    int ExplosionDamage { get; }

    ITrigger OnExplosion { get; }
}
