using Engine;
using Engine.Scenes;
using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Util;

/// <summary>A separate scene in the current host for the entities of a simulation or a presentation.</summary>
public sealed class World(string name)
{
    public Scene Scene { get; } = (EngineHost.Current ?? throw new InvalidOperationException("A world needs a running host.")).GetScene(name);

    public void Move(SceneObject target) => target.MoveTo(Scene);

    public void Move(IEntity entity) => Move(entity.Object);

    /// <summary>Destroys the scene and everything in it.</summary>
    public void Unload() => Scene.Host.Unload(name);
}
