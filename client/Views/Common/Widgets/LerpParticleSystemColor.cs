using Engine;
using Engine.Graphics;
using Engine.Scenes;

namespace Taloran.Client.Views.Common;

/// <summary>Blends the colour of the particle system on the same object between two colours.</summary>
public sealed class LerpParticleSystemColor : Component
{
    private ParticleSystem _particles = null!;

    public Color MinColor { get; set; }

    public Color MaxColor { get; set; }

    /// <param name="fraction">From 0 for the first colour to 1 for the second.</param>
    public void Set(float fraction) => _particles.Color = Color.Lerp(MinColor, MaxColor, Math.Clamp(fraction, 0, 1));

    protected override void OnCreated() => _particles = Require<ParticleSystem>();
}
