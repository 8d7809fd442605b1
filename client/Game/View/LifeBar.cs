using System.Numerics;
using Engine.Content;
using Engine.Graphics;
using Engine.Interface;
using Engine.Scenes;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities.Interfaces;

namespace Taloran.Client.Game.View;

/// <summary>
/// Shows the remaining health in the team's colour. The higher the maximum health, the longer the bar, unless its width is fixed.
/// </summary>
public sealed class LifeBar : Component
{
    private static readonly (int Health, float Width)[] Widths = [(500, 0.52f), (1000, 0.7f), (2500, 1.04f), (int.MaxValue, 1.4f)];

    [Authored] private SpriteRenderer _background = null!;
    [Authored] private SpriteRenderer _fill = null!;
    [Authored] private SpriteRenderer _levelBackground = null!;
    [Authored] private Text _text = null!;

    /// <summary>The width of the border, in world units.</summary>
    [Authored(Optional = true)] private float _edge = 0.034f;

    /// <summary>The width in world units, or 0 if it depends on the maximum health.</summary>
    [Authored(Optional = true)] private float _width;

    /// <summary>Whether the bar is also shown at full health. Always true for enemies.</summary>
    [Authored(Optional = true)] private bool _alwaysVisible;

    private float _value = 1;
    private float _shownWidth;

    /// <summary>Adapts the bar to its entity and the level of its card.</summary>
    public void SetUp(IDamageable damageable, Team team, int level)
    {
        _shownWidth = _width > 0 ? _width : Array.Find(Widths, size => size.Health >= damageable.MaxHealth).Width;
        _alwaysVisible |= team != Team.Home;
        _fill.Color = team.Color();
        _levelBackground.Color = team.Color();
        _levelBackground.Object.LocalPosition = new Vector3(-_shownWidth / 2, 0, 0);
        _text.Content = $"{level}";
        _background.Size = new Vector2(_shownWidth, _background.Sprite!.Size.Y);
        _fill.Object.LocalPosition = new Vector3(_edge - _shownWidth / 2, 0, 0);
        UpdateSize();
        UpdateVisibility();
    }

    /// <param name="ratio">The remaining health, from 0 (none) to 1 (full).</param>
    public void Set(float ratio)
    {
        if (ratio == _value || float.IsNaN(ratio))
            return;
        _value = ratio;
        UpdateVisibility();
        UpdateSize();
    }

    public void Hide() => Object.ActiveSelf = false;

    private void UpdateVisibility() => Object.ActiveSelf = _alwaysVisible || _value < 1;

    private void UpdateSize()
    {
        _fill.Size = new Vector2((_shownWidth - 2 * _edge) * _value, _fill.Sprite!.Size.Y);
        _fill.Enabled = _value > 0;
    }
}
