using Engine.Interface;

namespace Taloran.Client.Views.Tutorial;

/// <summary>Takes the taps that are meant for what lies below it.</summary>
public sealed class ClickRelay : Element, IClickHandler
{
    public event Action? Callback;

    public void OnClicked(PointerEvent click) => Callback?.Invoke();

    protected override void OnDestroyed() => Callback = null;
}
