using Engine.Content;
using Engine.Graphics;
using Engine.Scenes;
using Taloran.Shared.Game.Core;

namespace Taloran.Client.Game.View;

/// <summary>Shows a thing in its side's colours, with its shadow.</summary>
public sealed class TeamSprite : Component
{
    [Authored] private Family<Sprite> _sprites = null!;
    [Authored(Optional = true)] private SpriteRenderer? _shadow = null;

    /// <param name="team">The side it belongs to.</param>
    /// <param name="state">Which of the side's pictures: how the names go on.</param>
    public void Show(Team team, string state = "")
    {
        var ending = state.Length > 0 ? "_" + state : "";
        Require<SpriteRenderer>().Sprite = _sprites[team.Skin() + ending];
        if (_shadow != null)
            _shadow.Sprite = _sprites["shadow" + ending];
    }
}
