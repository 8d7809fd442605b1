using Engine.Content;
using Engine.Graphics;
using Engine.Scenes;
using Taloran.Shared.Game.Core;

namespace Taloran.Client.Game.View;

/// <summary>A team's flag, waving in the wind.</summary>
public sealed class Flag : Component
{
    [Authored] private AssetsByPrefix<Sprite> _sprites = null!;
    [Authored] private int _frames;
    [Authored] private float _length;
    [Authored(Optional = true)] private SpriteRenderer? _shadow = null;

    private readonly List<Sprite> _flagSprites = [];
    private readonly List<Sprite> _shadowSprites = [];
    private SpriteRenderer _renderer = null!;

    /// <summary>The team that owns the flag. If there is none, the flag is hidden.</summary>
    public Team Team
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            Object.ActiveSelf = value != Team.None;
            _flagSprites.Clear();
            for (var i = 0; i < _frames && value != Team.None; i++)
                _flagSprites.Add(_sprites[$"{value.GetSpriteName()}_{i}"]);
        }
    }

    protected override void OnCreated()
    {
        _renderer = Require<SpriteRenderer>();
        for (var i = 0; i < _frames && _shadow != null; i++)
            _shadowSprites.Add(_sprites[$"shadow_{i}"]);
    }

    protected override void OnAnimate()
    {
        if (_flagSprites.Count == 0)
            return;
        // A travelling wave: the wind reaches neighbouring flags one after another.
        var frame = (int)((Host.Time + Object.Position.X * 0.13) / _length * _frames) % _frames;
        _renderer.Sprite = _flagSprites[(frame + _frames) % _frames];
        if (_shadow != null)
            _shadow.Sprite = _shadowSprites[(frame + _frames) % _frames];
    }
}
