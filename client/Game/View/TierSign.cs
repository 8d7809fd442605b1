using Engine.Content;
using Engine.Graphics;
using Engine.Scenes;
using Taloran.Client.Game.Animators;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Game.View;

/// <summary>Briefly shows the tier that a team has reached.</summary>
public sealed class TierSign : Component
{
    private const float Duration = 1.8f;

    [Authored] private AssetsByPrefix<Sprite> _sprites = null!;

    /// <summary>Seconds until the sign appears.</summary>
    [Authored(Optional = true)] private float _delay;

    public void Show(Team team, Tier tier)
    {
        Require<SpriteRenderer>().Sprite = _sprites.Find($"{team.GetSpriteName()}_{(int)tier}");
        Object.PopUp(Duration, _delay);
    }
}
