using Engine.Audio;
using Engine.Scenes;

namespace Taloran.Client.Views.Common;

/// <summary>Starts the audio source on the same object partway through its clip.</summary>
public sealed class AudioTweak : Component
{
    /// <summary>The position in the clip at which to start, in seconds.</summary>
    public float FastForwardTime { get; set; } = 2;

    protected override void OnStarted()
    {
        var source = Require<AudioSource>();
        source.Play();
        source.Position = FastForwardTime;
    }
}
