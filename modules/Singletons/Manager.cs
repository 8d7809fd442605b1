using Engine.Scenes;

namespace Qel.Modules;

/// <summary>A single component that a scene or its module brings, and that lives as long as its host from then on.</summary>
public abstract class Manager<T> : Singleton<T> where T : Component
{
    protected override void OnCreated() => EnforceSingleInstance();
}
