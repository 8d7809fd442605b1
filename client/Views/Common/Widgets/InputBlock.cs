using Engine.Interface;

namespace Taloran.Client.Views.Common;

/// <summary>Prevents clicks on its object from reaching the object's parents.</summary>
public sealed class InputBlock : Element, IClickHandler
{
    public void OnClicked(PointerEvent click)
    {
    }
}
