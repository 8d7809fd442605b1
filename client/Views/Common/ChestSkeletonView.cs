using Engine;
using Engine.Animation;
using Engine.Content;
using Engine.Interface;
using Taloran.Client.Data;

namespace Taloran.Client.Views.Common;

/// <summary>Shows and animates a chest of any type.</summary>
public sealed class ChestSkeletonView : Element
{
    [Authored]
    private Skeleton _skeleton = null!;

    [Authored]
    private Image _closed = null!;

    [Authored(Optional = true)]
    private Image? _box;

    [Authored(Optional = true)]
    private Image? _openLid;

    /// <summary>
    /// Whether the chest is shown at about twice the normal size. It then needs other sprites because the lines of the normal ones
    /// would be too thick.
    /// </summary>
    [Authored(Optional = true)]
    private bool _large;

    private Playback? _initialTrack;

    /// <summary>The tint of the closed chest.</summary>
    public Color Color { set => _closed.Color = value; }

    /// <summary>Shows a chest of the given type.</summary>
    public void SetupChest(ChestData chest)
    {
        _closed.Sprite = _large ? chest.LargePicture : chest.Picture;
        if (_box != null)
            _box.Sprite = _large ? chest.LargeBox : chest.Box;
        if (_openLid != null)
            _openLid.Sprite = _large ? chest.LargeOpenLid : chest.OpenLid;
    }

    public void SetupInitialAnimation(Clip animation, bool loop)
    {
        _skeleton.Clear();
        _initialTrack = _skeleton.Play(animation, loop);
    }

    /// <summary>Plays an animation after the initial one. If the initial animation loops, its current round is completed first.</summary>
    public void QueueAnimation(Clip animation, bool loop, Action? onStart)
    {
        var begun = false;
        _initialTrack!.Completed += () =>
        {
            if (begun)
                return;
            begun = true;
            onStart?.Invoke();
            PlayAnimation(animation, loop, null);
        };
    }

    /// <param name="onComplete">Called once: when the animation has ended or, if it loops, after the first round.</param>
    public void PlayAnimation(Clip animation, bool loop, Action? onComplete)
    {
        _skeleton.Clear();
        var playback = _skeleton.Play(animation, loop);
        playback.Completed += Complete;

        void Complete()
        {
            playback.Completed -= Complete;
            onComplete?.Invoke();
        }
    }
}
