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
    /// Whether the chest is shown at about twice the normal size. It then uses other sprites so that its lines do not become too
    /// thick.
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

    /// <summary>Plays an animation as soon as the initial one reaches its end, even if the initial one loops.</summary>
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

    /// <param name="onComplete">Called once, when the animation reaches its end for the first time.</param>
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
