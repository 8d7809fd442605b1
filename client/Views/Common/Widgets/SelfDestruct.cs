using Engine.Scenes;

namespace Taloran.Client.Views.Common;

/// <summary>Hides its object at first, whatever its template shows, and is gone.</summary>
public sealed class SelfDestruct : Component
{
    protected override void OnCreated()
    {
        Object.ActiveSelf = false;
        Object.Remove(this);
    }
}
