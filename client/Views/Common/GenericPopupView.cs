using Engine.Content;
using Engine.Graphics;
using Engine.Interface;
using Engine.Scenes;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Common;

/// <summary>The icon on a popup's button.</summary>
public enum GenericPopupIcons
{
    Soft = 0,
    Hard = 1,
    Experience = 2,
    None = 3,
}

/// <summary>Shows a message with one of several sets of buttons.</summary>
public sealed class GenericPopupView : AnimatedView
{
    [Authored]
    private Text _textTitle = null!;

    [Authored]
    private Text _textMessage = null!;

    [Authored]
    private SceneObject _twoButtons = null!;

    [Authored]
    private SceneObject _singleButton = null!;

    [Authored]
    private SceneObject _singleIconButton = null!;

    [Authored]
    private SceneObject _closeButton = null!;

    [Authored]
    private Text _textButtonSingle = null!;

    [Authored]
    private Text _textButtonSingleIcon = null!;

    [Authored]
    private Text _textButtonLeft = null!;

    [Authored]
    private Text _textButtonRight = null!;

    [Authored]
    private Image _imageButtonRight = null!;

    [Authored]
    private Sprite _payButton = null!;

    [Authored]
    private Image _imageSingleIcon = null!;

    [Authored]
    private Sprite[] _suggestedIcons = [];

    private Action? _leftAction;
    private Action? _rightAction;
    private Action? _singleAction;
    private Action? _closeAction;

    public void Setup(string title, string message) => (_textTitle.Content, _textMessage.Content) = (title, message);

    public void SetupTwoButtons(string leftText, Action? leftAction, string rightText, Action? rightAction)
    {
        Show(_twoButtons);
        (_textButtonLeft.Content, _leftAction) = (leftText, leftAction);
        (_textButtonRight.Content, _rightAction) = (rightText, rightAction);
    }

    public void SetupPayButtons(string declineText, Action? decline, string payText, Action? pay)
    {
        SetupTwoButtons(declineText, decline, payText, pay);
        _imageButtonRight.Sprite = _payButton;
    }

    public void SetupSingleButton(string text, Action? action)
    {
        Show(_singleButton);
        (_textButtonSingle.Content, _singleAction) = (text, action);
    }

    public void SetupSingleIconButton(string text, GenericPopupIcons icon, Action? action)
    {
        Show(_singleIconButton);
        _closeButton.ActiveSelf = true;
        (_textButtonSingleIcon.Content, _singleAction) = (text, action);
        _imageSingleIcon.Object.ActiveSelf = icon != GenericPopupIcons.None;
        if (icon != GenericPopupIcons.None)
            _imageSingleIcon.Sprite = _suggestedIcons[(int)icon];
    }

    public void SetupNoButton() => Show(null);

    public void SetupCloseable(Action action) => _closeAction = action;

    public void OnLeftButtonClick() => _leftAction?.Invoke();

    public void OnRightButtonClick() => _rightAction?.Invoke();

    public void OnSingleButtonClick() => _singleAction?.Invoke();

    public void OnCloseButtonClick() => _closeAction?.Invoke();

    protected override void OnCreated()
    {
        base.OnCreated();
        Show(null);
    }

    private void Show(SceneObject? buttons)
    {
        foreach (var group in new[] { _twoButtons, _singleButton, _singleIconButton, _closeButton })
            group.ActiveSelf = group == buttons;
    }
}
