using Engine.Scenes;

namespace Taloran.Client.Views.Common;

/// <summary>Hides its object as soon as the object is created, and then removes itself.</summary>
public sealed class SelfDestruct : Component
{
    protected override void OnCreated()
    {
        Object.ActiveSelf = false;
        Object.Remove(this);
    }
}
