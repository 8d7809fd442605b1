using Engine.Interface;
using Logging;

namespace Taloran.Client.Views.Common;

/// <summary>Calls back when its object is clicked.</summary>
public sealed class InputListener : Element, IClickHandler
{
    private const string LogTag = "InputListener";

    public Action? ClickCallback { get; set; }

    public void OnClicked(PointerEvent click)
    {
        if (ClickCallback != null)
            ClickCallback();
        else
            Logger.LogError(LogTag, "Null click callback");
    }
}
