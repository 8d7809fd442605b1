using Engine.Content;
using Engine.Graphics;
using Engine.Scenes;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Game.View;

/// <summary>Shows a thing in its side's colours, with its shadow.</summary>
public sealed class TeamSprite : Component
{
    [Authored] private AssetsByPrefix<Sprite> _sprites = null!;
    [Authored(Optional = true)] private SpriteRenderer? _shadow = null;

    /// <summary>The look of the field, which may have a picture of its own; null for the common ones.</summary>
    public MapSkinData? Skin { get; set; }

    /// <param name="team">The side it belongs to.</param>
    /// <param name="state">Which of the side's pictures: how the names go on.</param>
    public void Show(Team team, string state = "")
    {
        var ending = state.Length > 0 ? "_" + state : "";
        var sprite = _sprites[team.GetSpriteName() + ending];
        Require<SpriteRenderer>().Sprite = Skin?.GetVariant(sprite) ?? sprite;
        if (_shadow != null)
            _shadow.Sprite = _sprites["shadow" + ending];
    }

    /// <summary>Shows the picture of a level, or the last one before it that is drawn.</summary>
    public void ShowLevel(Team team, string state, int level)
    {
        while (level > 1 && _sprites.Find($"{team.GetSpriteName()}_{state}_{level}") == null)
            level--;
        Show(team, $"{state}_{Math.Max(1, level)}");
    }
}
