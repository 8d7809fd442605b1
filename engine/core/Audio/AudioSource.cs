using Engine.Scenes;

namespace Engine.Audio;

/// <summary>Plays one main clip and any number of short ones on top of it.</summary>
public sealed class AudioSource : Component
{
    private IVoice? _voice;
    private double _startTime;
    private bool _playing;

    /// <summary>The main clip. Changing it stops the current playback.</summary>
    public AudioClip? Clip
    {
        get;
        set
        {
            if (value == field)
                return;
            Stop();
            field = value;
        }
    }

    public bool Loops { get; set; }

    public float Volume
    {
        get;
        set
        {
            field = value;
            UpdateVolume();
        }
    } = 1;

    /// <summary>Whether the main clip plays silently and <see cref="PlayOnce"/> has no effect.</summary>
    public bool Muted
    {
        get;
        set
        {
            field = value;
            UpdateVolume();
        }
    }

    public bool Playing => _playing && (Loops || Host.Time - _startTime < Clip!.Length);

    /// <summary>The playback position in seconds, or 0 if nothing is playing. Setting it while the clip plays jumps to that position.</summary>
    public float Position
    {
        get => !Playing ? 0 : Loops ? (float)((Host.Time - _startTime) % Clip!.Length) : (float)(Host.Time - _startTime);
        set
        {
            if (Playing)
                Start(value);
        }
    }

    /// <summary>Plays the main clip from the start.</summary>
    public void Play()
    {
        if (Clip != null && Running)
            Start(0);
    }

    public void Stop()
    {
        _voice?.Stop();
        _voice = null;
        _playing = false;
    }

    /// <summary>Plays a clip once without interrupting other sounds.</summary>
    public void PlayOnce(AudioClip clip, float volume = 1)
    {
        if (!Muted && Running)
            Host.Sounds.PlayOnce(clip, Volume * volume);
    }

    protected internal override void OnDisabled() => Stop();

    private void Start(float from)
    {
        Stop();
        _playing = true;
        _startTime = Host.Time - from;
        _voice = Host.Sounds.Play(Clip!, Muted ? 0 : Volume, Loops, from);
    }

    private void UpdateVolume()
    {
        if (_voice != null)
            _voice.Volume = Muted ? 0 : Volume * Clip!.Volume;
    }
}
