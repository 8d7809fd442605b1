using System.Numerics;
using Engine;
using Engine.Content;
using Engine.Scenes;
using Taloran.Client.Views.Tutorial;

namespace Taloran.Client.Views.Core;

/// <summary>Makes the pieces that screens are filled with: cells, list items, badges.</summary>
public sealed class ViewFactory(ContentLibrary library)
{
    /// <summary>Makes a piece from its template and answers the component on its root.</summary>
    public T Create<T>(string template, SceneObject? parent = null) where T : Component =>
        EngineHost.Current!.Instantiate(library.Template(template), parent: parent).Get<T>()
        ?? throw new ArgumentException($"Template '{template}' has no {typeof(T).Name}.", nameof(template));

    public RelayOverlayPanel CreateRelayOverlay(SceneObject parent, Func<Vector2> relayPosition, Vector2 relaySize, Action relayCallback, RelayOverlayPanel.Shape shape)
    {
        var overlay = Create<RelayOverlayPanel>("RelayOverlayPanel");
        overlay.Setup(parent, relayPosition, relaySize, relayCallback, shape);
        return overlay;
    }

    public TutorialHand CreateTutorialHand(SceneObject parent)
    {
        var hand = Create<TutorialHand>("TutorialHand");
        hand.Setup(parent);
        return hand;
    }

    /// <param name="height">Where in the parent's area the tip is, from 0 to 1; null for where its template has it.</param>
    public TutorialTip CreateTutorialTip(string template, SceneObject parent, float? height)
    {
        var tip = Create<TutorialTip>(template);
        tip.Setup(parent, height);
        return tip;
    }
}
