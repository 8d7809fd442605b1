using Engine.Content;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Common;

/// <summary>A popup with a message and a choice of buttons. The buttons do not close the popup automatically.</summary>
public sealed class GenericPopupViewController(Template template) : CloseableViewController<GenericPopupView>(template)
{
    public void Setup(string title, string message) => View.Setup(title, message);

    /// <summary>Shows a blue button to continue and a red one to reject or give up something.</summary>
    public void SetupTwoButtons(string leftText, Action? leftAction, string rightText, Action? rightAction) =>
        View.SetupTwoButtons(leftText, leftAction, rightText, rightAction);

    /// <summary>
    /// Shows a blue button on the left to decline and a green one on the right to pay. This way, players do not pay by accident if they
    /// tap the left button of the previous popup twice.
    /// </summary>
    public void SetupPayButtons(string declineText, Action? decline, string payText, Action? pay) => View.SetupPayButtons(declineText, decline, payText, pay);

    public void SetupSingleButton(string text, Action? action) => View.SetupSingleButton(text, action);

    public void SetupSingleIconButton(string text, GenericPopupIcons icon, Action? action) => View.SetupSingleIconButton(text, icon, action);

    public void SetupNoButton() => View.SetupNoButton();

    /// <summary>Sets what happens when the player taps the close button or the area around the popup. If null, the popup closes.</summary>
    public void SetupCloseable(Action? action = null) => View.SetupCloseable(action ?? (() => Close()));
}
