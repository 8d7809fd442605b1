using Engine;
using Engine.Content;
using Engine.Graphics;
using Engine.Scenes;

namespace Taloran.Client.Game.View;

/// <summary>Makes a sprite light up briefly, for example when its building or troop is hit.</summary>
public sealed class Flash : Component
{
    private const float Duration = 0.3f;

    /// <summary>The brightness at the peak of the flash, from 0 to 1.</summary>
    [Authored(Optional = true)] private float _strength = 1;

    private SpriteRenderer _renderer = null!;
    private float _remainingTime;

    /// <summary>The glow of the sprite between flashes.</summary>
    public Color BaseGlow
    {
        get;
        set
        {
            field = value;
            UpdateGlow();
        }
    } = Color.Clear;

    public void Blink() => _remainingTime = Duration;

    protected override void OnCreated() => _renderer = Require<SpriteRenderer>();

    protected override void OnAnimate()
    {
        if (_remainingTime <= 0)
            return;
        _remainingTime -= Host.FrameTime;
        UpdateGlow();
    }

    private void UpdateGlow()
    {
        var light = 1 - Math.Abs(2 * Math.Max(_remainingTime, 0) / Duration - 1);
        _renderer.Glow = Color.Lerp(BaseGlow, Color.White, light * _strength);
    }
}
