namespace Engine.Audio;

/// <summary>Starts the sounds of a host; in silence unless someone gives it an output.</summary>
public sealed class Sounds(EngineHost host)
{
    private readonly Dictionary<AudioClip, double> _lastPlayed = [];

    public IAudioOutput? Output { get; set; }

    /// <summary>Plays a clip once, unless it was started just before.</summary>
    internal void PlayOnce(AudioClip clip, float volume)
    {
        if (clip.Files.Count == 0 || _lastPlayed.TryGetValue(clip, out var last) && host.Time - last < clip.Gap)
            return;
        _lastPlayed[clip] = host.Time;
        Output?.PlayOnce(PickFile(clip), clip.Volume * volume);
    }

    internal IVoice? Play(AudioClip clip, float volume, bool loops, float from) => clip.Files.Count == 0 ? null : Output?.Play(PickFile(clip), clip.Volume * volume, loops, from);

    /// <summary>Which file it is changes nothing but the sound, so the host's own chances stay as they are.</summary>
    private static string PickFile(AudioClip clip) => clip.Files[Random.Shared.Next(clip.Files.Count)];
}

/// <summary>Gives every host its sounds.</summary>
public static class SoundsExtensions
{
    extension(EngineHost host)
    {
        /// <summary>All that is heard.</summary>
        public Sounds Sounds => host.Service(static host => new Sounds(host));
    }
}
