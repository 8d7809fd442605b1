/*
 * Switches the highlight's object off when the component starts, and leaves the whole effect to
 * FadeHighlight each time a highlight is requested.
 */
using Engine.Content;
using Engine.Graphics;
using Engine.Scenes;
using Taloran.Client.Game.Animators;

namespace Taloran.Client.Game.Controllers;

/// <summary>Highlights a building that a message is about.</summary>
public sealed class HighlightController : Component
{
    [Authored] private SpriteRenderer _highlight = null!;

    public void Highlight() => _highlight.FadeHighlight();

    protected override void OnStarted() => _highlight.Object.ActiveSelf = false;
}
