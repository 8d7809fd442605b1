namespace Engine.Audio;

/// <summary>Plays the sounds of a host. Silent until <see cref="Output"/> is set.</summary>
public sealed class Sounds(EngineHost host)
{
    private readonly Dictionary<AudioClip, double> _lastPlayed = [];

    public IAudioOutput? Output { get; set; }

    /// <summary>Plays a clip once, unless it was last played less than <see cref="AudioClip.Gap"/> seconds ago.</summary>
    internal void PlayOnce(AudioClip clip, float volume)
    {
        if (clip.Files.Count == 0 || _lastPlayed.TryGetValue(clip, out var last) && host.Time - last < clip.Gap)
            return;
        _lastPlayed[clip] = host.Time;
        Output?.PlayOnce(PickFile(clip), clip.Volume * volume);
    }

    internal IVoice? Play(AudioClip clip, float volume, bool loops, float from) =>
        clip.Files.Count == 0 ? null : Output?.Play(PickFile(clip), clip.Volume * volume, loops, from);

    /// <summary>Picks a file at random, but not with <see cref="EngineHost.Random"/>: sounds must not influence the rest of the game.</summary>
    private static string PickFile(AudioClip clip) => clip.Files[Random.Shared.Next(clip.Files.Count)];
}

/// <summary>Adds sounds to <see cref="EngineHost"/>.</summary>
public static class SoundsExtensions
{
    extension(EngineHost host)
    {
        public Sounds Sounds => host.Service(static host => new Sounds(host));
    }
}
