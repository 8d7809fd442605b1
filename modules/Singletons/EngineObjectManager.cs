using System.Numerics;
using Engine;
using Engine.Content;
using Engine.Scenes;
using Engine.Services;

namespace Qel.Modules;

/// <summary>Creates objects from templates and destroys objects.</summary>
public interface IEngineObjectManager
{
    SceneObject Instantiate(Template original);

    SceneObject Instantiate(Template original, Vector3 position, Quaternion rotation);

    /// <param name="delay">The delay in seconds.</param>
    void Destroy(SceneObject target, float delay = 0);

    /// <summary>Destroys an object immediately, instead of at the end of the frame.</summary>
    void DestroyImmediate(SceneObject target);
}

/// <summary>Replace <see cref="Default"/> to change how a host creates the objects of each <see cref="AutoLoadSingleton{T}"/>.</summary>
public static class EngineObjectManager
{
    public static IEngineObjectManager Default
    {
        get => HostSlot.Value ??= new DefaultEngineObjectManager();
        set => HostSlot.Value = value;
    }

    private static Slot<IEngineObjectManager> HostSlot => EngineHost.Current!.Service<Slot<IEngineObjectManager>>();

    private readonly struct DefaultEngineObjectManager : IEngineObjectManager
    {
        public SceneObject Instantiate(Template original) => EngineHost.Current!.Instantiate(original);

        public SceneObject Instantiate(Template original, Vector3 position, Quaternion rotation)
        {
            var created = Instantiate(original);
            (created.Position, created.Rotation) = (position, rotation);
            return created;
        }

        public void Destroy(SceneObject target, float delay = 0) => target.Destroy(delay);

        public void DestroyImmediate(SceneObject target) => target.DestroyNow();
    }
}
