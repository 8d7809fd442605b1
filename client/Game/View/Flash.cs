using Engine;
using Engine.Content;
using Engine.Graphics;
using Engine.Scenes;

namespace Taloran.Client.Game.View;

/// <summary>Lets a sprite light up for a moment when it is hit.</summary>
public sealed class Flash : Component
{
    private const float Length = 0.3f;

    /// <summary>How bright it grows.</summary>
    [Authored(Optional = true)] private float _strength = 1;

    private SpriteRenderer _renderer = null!;
    private float _left;

    /// <summary>Light that stays on the sprite between flashes.</summary>
    public Color Rest
    {
        get;
        set
        {
            field = value;
            Show();
        }
    } = Color.Clear;

    public void Blink() => _left = Length;

    protected override void OnCreated() => _renderer = Require<SpriteRenderer>();

    protected override void OnAnimate()
    {
        if (_left <= 0)
            return;
        _left -= Host.FrameTime;
        Show();
    }

    private void Show()
    {
        var light = 1 - Math.Abs(2 * Math.Max(_left, 0) / Length - 1);
        _renderer.Glow = Color.Lerp(Rest, Color.White, light * _strength);
    }
}
