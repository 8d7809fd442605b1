using System.Numerics;
using Engine;
using Engine.Graphics;
using Engine.Scenes;

namespace Taloran.Client.Game.View;

/// <summary>A shared particle system for each effect of the battlefield, by name.</summary>
public sealed class Effects : Component
{
    private const string SceneTag = "Effects";

    private readonly Dictionary<string, ParticleSystem> _systems = [];

    /// <summary>The effects of the current host's battlefield, or null.</summary>
    public static Effects? Find(EngineHost host) => host.FindByTag(SceneTag)?.Get<Effects>();

    /// <summary>Shows an effect once; several pieces of it when it is made of many.</summary>
    public void Play(string name, Vector3 position)
    {
        if (!_systems.TryGetValue(name, out var system))
            throw new ArgumentException($"The battlefield has no effect '{name}'.", nameof(name));
        system.Emit(position, system.Burst);
    }

    protected override void OnCreated()
    {
        Object.Tag = SceneTag;
        foreach (var child in Object.Children)
        {
            if (child.Get<ParticleSystem>() is { } system)
                _systems.Add(child.Name, system);
        }
    }
}
