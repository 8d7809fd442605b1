using Engine.Content;
using Engine.Graphics;
using Engine.Scenes;
using Taloran.Shared.Game.Core;

namespace Taloran.Client.Game.View;

/// <summary>Lets the flag of a side wave.</summary>
public sealed class Flag : Component
{
    [Authored] private Family<Sprite> _sprites = null!;
    [Authored] private int _frames;
    [Authored] private float _length;
    [Authored(Optional = true)] private SpriteRenderer? _shadow = null;

    private readonly List<Sprite> _waving = [];
    private readonly List<Sprite> _shadows = [];
    private SpriteRenderer _renderer = null!;

    /// <summary>The side whose flag it is; none hides it.</summary>
    public Team Team
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            Object.ActiveSelf = value != Team.None;
            _waving.Clear();
            for (var i = 0; i < _frames && value != Team.None; i++)
                _waving.Add(_sprites[$"{value.Skin()}_{i}"]);
        }
    }

    protected override void OnCreated()
    {
        _renderer = Require<SpriteRenderer>();
        for (var i = 0; i < _frames && _shadow != null; i++)
            _shadows.Add(_sprites[$"shadow_{i}"]);
    }

    protected override void OnAnimate()
    {
        if (_waving.Count == 0)
            return;
        // A travelling wave: the wind reaches neighbours one after the other.
        var frame = (int)((Host.Time + Object.Position.X * 0.13) / _length * _frames) % _frames;
        _renderer.Sprite = _waving[(frame + _frames) % _frames];
        if (_shadow != null)
            _shadow.Sprite = _shadows[(frame + _frames) % _frames];
    }
}
