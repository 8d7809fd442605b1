using System.Numerics;
using Engine.Animation;
using Engine.Content;
using Engine.Graphics;
using Engine.Scenes;
using Taloran.Client.Game.View;
using Taloran.Shared.Game.Core;

namespace Taloran.Client.Game.Animators;

/// <summary>The movements that a figure can show.</summary>
public enum AnimatorState
{
    Idle,
    Walk,
    Attack,
}

/// <summary>Animates a figure and its shadow, which are drawn from several sides.</summary>
public sealed class TroopAnimator : Component
{
    private static readonly AnimatorState[] States = Enum.GetValues<AnimatorState>();
    private static readonly string[] HomeNames = GetClipNames(Team.Home.GetSpriteName());
    private static readonly string[] VisitorNames = GetClipNames(Team.Visitor.GetSpriteName());
    private static readonly string[] ShadowNames = GetClipNames("shadow");

    [Authored] private AssetsByPrefix<Clip> _clips = null!;
    [Authored] private SpriteRenderer _shadow = null!;

    private SpriteRenderer _renderer = null!;
    private AnimationAngle _angle = AnimationAngle.All[4];
    private AnimatorState _state;
    private Clip? _clip;
    private Clip? _shadowClip;
    private float _time;

    /// <summary>The team whose colours the figure wears.</summary>
    public Team Team { get; set; }

    /// <summary>Where idle and walk clips start, as a fraction of their length. Keeps neighbours from moving in unison.</summary>
    public float Offset { get; set; }

    /// <summary>The playback speed: 1 is the speed at which the clips were made.</summary>
    public float Speed { get; set; } = 1;

    public AnimatorState State
    {
        get => _state;
        set
        {
            if (_state == value && _clip != null)
                return;
            _state = value;
            UpdateClips();
            _time = value == AnimatorState.Attack ? 0 : Offset * _clip!.Length;
        }
    }

    /// <summary>The direction that the figure faces. The vertical component is ignored.</summary>
    public Vector3 Direction
    {
        set
        {
            var angle = AnimationAngle.Find(value, _angle);
            if (angle == _angle)
                return;
            _angle = angle;
            UpdateClips();
        }
    }

    /// <summary>The clip that is playing, or null.</summary>
    public Clip? Clip => _clip;

    /// <summary>Jumps to a time in the current movement, in seconds.</summary>
    public void Seek(float time) => _time = time;

    /// <summary>Restarts the current movement.</summary>
    public void ResetTime() => Seek(0);

    protected override void OnCreated() => _renderer = Require<SpriteRenderer>();

    protected override void OnAnimate()
    {
        if (_clip == null)
            return;
        _time = (_time + Host.FrameTime * Speed) % _clip.Length;
        _renderer.Sprite = _clip.Sprites[0].At(_time);
        _shadow.Sprite = _shadowClip!.Sprites[0].At(_time);
    }

    private void UpdateClips()
    {
        var index = _angle.Drawn.Index * States.Length + (int)_state;
        _clip = _clips[(Team == Team.Visitor ? VisitorNames : HomeNames)[index]];
        // Shadows are never mirrored, because the light always comes from the same side.
        _shadowClip = _clips[ShadowNames[index]];
        _renderer.FlipX = _angle.Flippable;
    }

    private static string[] GetClipNames(string skin) =>
        [.. from angle in AnimationAngle.All from state in States select $"{skin}_{state.ToString().ToLowerInvariant()}_{angle.Identifier}"];
}
