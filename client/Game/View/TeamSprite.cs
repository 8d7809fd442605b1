using Engine.Content;
using Engine.Graphics;
using Engine.Scenes;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Game.View;

/// <summary>Shows an object in its team's colours, with its shadow.</summary>
public sealed class TeamSprite : Component
{
    [Authored] private AssetsByPrefix<Sprite> _sprites = null!;
    [Authored(Optional = true)] private SpriteRenderer? _shadow = null;

    /// <summary>The map's skin, or null. It can have its own sprite for this object.</summary>
    public MapSkinData? Skin { get; set; }

    /// <param name="team">The team that the object belongs to.</param>
    /// <param name="state">The rest of the sprite's name after the team.</param>
    public void Show(Team team, string state = "")
    {
        var suffix = state.Length > 0 ? "_" + state : "";
        var sprite = _sprites[team.GetSpriteName() + suffix];
        Require<SpriteRenderer>().Sprite = Skin?.GetVariant(sprite) ?? sprite;
        if (_shadow != null)
            _shadow.Sprite = _sprites["shadow" + suffix];
    }

    /// <summary>Shows the sprite for a level. If that does not exist, shows the one for the closest lower level.</summary>
    public void ShowLevel(Team team, string state, int level)
    {
        while (level > 1 && _sprites.Find($"{team.GetSpriteName()}_{state}_{level}") == null)
            level--;
        Show(team, $"{state}_{Math.Max(1, level)}");
    }
}
