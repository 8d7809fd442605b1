using Engine.Scenes;

namespace Qel.Modules;

/// <summary>A singleton that is not created automatically. If its object has no parent, it survives scene changes.</summary>
public abstract class Manager<T> : Singleton<T> where T : Component
{
    protected override void OnCreated() => EnforceSingleInstance();
}
