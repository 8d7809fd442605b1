using Engine.Interface;

namespace Taloran.Client.Views.Core;

/// <summary>The component on the root of a screen's template; what templates bind to buttons are its public operations.</summary>
public abstract class View : Element
{
    /// <summary>Raised every frame while the screen is shown.</summary>
    public event Action? OnUpdate;

    protected override void OnFrame() => OnUpdate?.Invoke();

    protected override void OnDestroyed() => OnUpdate = null;
}
