using Engine.Content;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Common;

/// <summary>A message with a choice of buttons. What they do is up to the caller, closing the popup included.</summary>
public sealed class GenericPopupViewController(Template template) : CloseableViewController<GenericPopupView>(template)
{
    public void Setup(string title, string message) => View.Setup(title, message);

    /// <summary>Shows a blue button that goes on and a red one that refuses or gives something up.</summary>
    public void SetupTwoButtons(string leftText, Action? leftAction, string rightText, Action? rightAction) =>
        View.SetupTwoButtons(leftText, leftAction, rightText, rightAction);

    /// <summary>Shows a blue button that refuses and a green one that pays, which lies where other popups refuse: a double tap never pays.</summary>
    public void SetupPayButtons(string refusal, Action? refuse, string consent, Action? pay) => View.SetupPayButtons(refusal, refuse, consent, pay);

    public void SetupSingleButton(string text, Action? action) => View.SetupSingleButton(text, action);

    public void SetupSingleIconButton(string text, GenericPopupIcons icon, Action? action) => View.SetupSingleIconButton(text, icon, action);

    public void SetupNoButton() => View.SetupNoButton();

    /// <summary>Says what the close button does; without an action it closes the popup.</summary>
    public void SetupCloseable(Action? action = null) => View.SetupCloseable(action ?? (() => Close()));
}
