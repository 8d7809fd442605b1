using Engine;
using Engine.Content;
using Engine.Interface;
using Engine.Tweens;
using Taloran.Client.Data;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Views.Common;

/// <summary>The light behind a prize, in the colour of the prize.</summary>
public sealed class PrizeLight : Element
{
    private const float ChangeTime = 0.3f;

    // How strongly the light tints the sky, from 0 to 1.
    private const float Reflection = 0.25f;

    [Authored]
    private Image _rays = null!;

    [Authored]
    private Image _glow = null!;

    [Authored]
    private Image _sky = null!;

    [Authored]
    private Image _night = null!;

    private (Color Sky, Color Night) _originalColors;

    public void Shine(CardRarity rarity) => Shine(ClientDatasets.Instance.Rarities.Find(rarity)!.Color);

    public void Shine(Color color)
    {
        _rays.TweenColor(color.WithAlpha(_rays.Color.A), ChangeTime);
        _glow.TweenColor(color.WithAlpha(_glow.Color.A), ChangeTime);
        _sky.TweenColor(Color.Lerp(_originalColors.Sky, color, Reflection), ChangeTime);
        _night.TweenColor(Color.Lerp(_originalColors.Night, color, Reflection / 2), ChangeTime);
    }

    protected override void OnCreated() => _originalColors = (_sky.Color, _night.Color);
}
