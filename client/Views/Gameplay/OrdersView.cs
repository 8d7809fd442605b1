using System.Numerics;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tweens;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Gameplay;

/// <summary>The buttons for rallies and for messages to the opponent.</summary>
public sealed class OrdersView : Element
{
    [Authored]
    private SceneObject _rally = null!;

    [Authored]
    private SceneObject _rallyOn = null!;

    [Authored]
    private SceneObject _rallyOff = null!;

    [Authored]
    private SceneObject _messages = null!;

    [Authored]
    private SceneObject _messagesPanel = null!;

    /// <summary>The background of the buttons in wide windows.</summary>
    [Authored]
    private SceneObject _shelf = null!;

    public bool RallyActive
    {
        set => (_rallyOn.ActiveSelf, _rallyOff.ActiveSelf) = (value, !value);
    }

    public bool RallyVisible
    {
        set => Show(_rally, value);
    }

    public bool MessagesVisible
    {
        set => Show(_messages, value);
    }

    public void HideMessagesPanel() => _messagesPanel.ActiveSelf = false;

    public void ToggleMessagesPanel()
    {
        Host.Tweens.Stop(_messagesPanel);
        _messagesPanel.ActiveSelf = !_messagesPanel.ActiveSelf;
        if (!_messagesPanel.ActiveSelf)
        {
            SceneAudio.Instance.PlayClosePopup();
            return;
        }
        _messagesPanel.LocalScale = Vector3.Zero;
        _messagesPanel.TweenScale(new Vector3(0.9f), 0.4f).With(Ease.BackOutBy(1.2f));
        SceneAudio.Instance.PlayShowPopup();
    }

    private void Show(SceneObject button, bool visible)
    {
        button.ActiveSelf = visible;
        _shelf.ActiveSelf = _rally.ActiveSelf || _messages.ActiveSelf;
    }
}
