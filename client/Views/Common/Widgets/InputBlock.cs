using Engine.Interface;

namespace Taloran.Client.Views.Common;

/// <summary>Keeps clicks on its object from reaching what lies behind.</summary>
public sealed class InputBlock : Element, IClickHandler
{
    public void OnClicked(PointerEvent click)
    {
    }
}
