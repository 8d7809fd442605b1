using Engine.Interface;

namespace Taloran.Client.Views.Tutorial;

/// <summary>Receives taps that are meant for an element behind it.</summary>
public sealed class ClickRelay : Element, IClickHandler
{
    public event Action? Callback;

    public void OnClicked(PointerEvent click) => Callback?.Invoke();

    protected override void OnDestroyed() => Callback = null;
}
