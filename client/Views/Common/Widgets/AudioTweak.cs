using Engine.Audio;
using Engine.Scenes;

namespace Taloran.Client.Views.Common;

/// <summary>Starts the source beside it in the middle of its clip.</summary>
public sealed class AudioTweak : Component
{
    /// <summary>The second of the clip that is heard first.</summary>
    public float FastForwardTime { get; set; } = 2;

    protected override void OnStarted()
    {
        var source = Require<AudioSource>();
        source.Play();
        source.Position = FastForwardTime;
    }
}
