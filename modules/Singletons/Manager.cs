using Engine.Scenes;

namespace Qel.Modules;

/// <summary>A singleton that is not created automatically. Once created, it exists as long as its host.</summary>
public abstract class Manager<T> : Singleton<T> where T : Component
{
    protected override void OnCreated() => EnforceSingleInstance();
}
