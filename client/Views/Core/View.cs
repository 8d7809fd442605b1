using Engine.Interface;

namespace Taloran.Client.Views.Core;

/// <summary>The component on the root of a screen's template. Templates connect buttons to its public methods.</summary>
public abstract class View : Element
{
    /// <summary>Raised in every frame while the screen is active.</summary>
    public event Action? OnUpdate;

    protected override void OnFrame() => OnUpdate?.Invoke();

    protected override void OnDestroyed() => OnUpdate = null;
}
