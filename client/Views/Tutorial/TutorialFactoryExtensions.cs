using System.Numerics;
using Engine.Scenes;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Tutorial;

/// <summary>Creates the elements of tutorial hints.</summary>
public static class TutorialFactoryExtensions
{
    public static RelayOverlayPanel CreateRelayOverlay(
        this ViewFactory factory,
        SceneObject parent,
        Func<Vector2> relayPosition,
        Vector2 relaySize,
        Action relayCallback,
        RelayOverlayPanel.Shape shape)
    {
        var overlay = factory.Create<RelayOverlayPanel>("RelayOverlayPanel");
        overlay.Setup(parent, relayPosition, relaySize, relayCallback, shape);
        return overlay;
    }

    public static TutorialHand CreateTutorialHand(this ViewFactory factory, SceneObject parent)
    {
        var hand = factory.Create<TutorialHand>("TutorialHand");
        hand.Setup(parent);
        return hand;
    }

    /// <param name="height">The vertical position in the parent, from 0 to 1, or null for the position in the template.</param>
    public static TutorialTip CreateTutorialTip(this ViewFactory factory, string template, SceneObject parent, float? height)
    {
        var tip = factory.Create<TutorialTip>(template);
        tip.Setup(parent, height);
        return tip;
    }
}
