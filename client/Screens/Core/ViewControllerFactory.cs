using Taloran.Client.Views.Common;

namespace Taloran.Client.Views.Core;

/// <summary>Makes the controllers of all screens and gives them what they work with.</summary>
public sealed class ViewControllerFactory(BasicViewControllerFactory basicFactory)
{
    /// <summary>Makes a message that the player can close.</summary>
    public GenericPopupViewController CreateGenericPopupVc()
    {
        var popup = basicFactory.CreateGenericPopupViewController();
        popup.SetupCloseable();
        return popup;
    }
}
