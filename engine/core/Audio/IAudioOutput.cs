namespace Engine.Audio;

/// <summary>Makes sounds heard.</summary>
public interface IAudioOutput
{
    /// <summary>Plays a file once over all others.</summary>
    void PlayOnce(string file, float volume);

    /// <summary>Starts a file that can be changed and stopped.</summary>
    /// <param name="from">The second of the file at which it starts.</param>
    IVoice Play(string file, float volume, bool loops, float from);
}

/// <summary>A sound that is being heard.</summary>
public interface IVoice
{
    float Volume { set; }

    void Stop();
}
