using System.Numerics;
using Engine;
using Engine.Content;
using Engine.Graphics;
using Engine.Scenes;

namespace Taloran.Client.Game.View;

/// <summary>Plays effects on the battlefield. All uses of an effect share one particle system.</summary>
public sealed class Effects : Component
{
    private const string SceneTag = "Effects";

    private readonly Dictionary<Template, ParticleSystem> _systems = [];

    /// <summary>Returns the effects of a host's battlefield, or null.</summary>
    public static Effects? Find(EngineHost host) => host.FindByTag(SceneTag)?.Get<Effects>();

    public void Play(Template effect, Vector3 position)
    {
        if (!_systems.TryGetValue(effect, out var system))
            _systems.Add(effect, system = Host.Instantiate(effect, parent: Object).Get<ParticleSystem>()!);
        system.Emit(position, system.Burst);
    }

    protected override void OnCreated() => Object.Tag = SceneTag;
}
