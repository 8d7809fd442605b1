/*
 * Tests AudioSource and the loading of clips, with the test class itself as the audio output. It
 * and the Voice objects it returns write every call as text to _calls, so the list shows the order
 * of calls to both. A test has to assign host.Sounds.Output before it plays anything. Nothing is
 * audible; a source's position and end follow from host.Advance and the clip's length.
 */
using Engine.Audio;

namespace Engine.Tests;

public sealed class AudioTests : IAudioOutput
{
    /// <summary>
    /// Loaded once for the whole class. A duplicate clip name makes ToDictionary throw, which fails
    /// all tests here.
    /// </summary>
    private static readonly Dictionary<string, AudioClip> Clips = AudioClip.LoadAll(Path.Combine(ContentFolder.Path, "sound")).ToDictionary(c => c.Name);

    private readonly List<string> _calls = [];

    [Fact]
    public void Muted_sound_keeps_playing_and_regains_its_volume_when_unmuted()
    {
        using var host = new EngineHost();
        host.Sounds.Output = this;
        var source = host.Create("Radio").Add<AudioSource>();
        source.Clip = Clips["VictorySfx"];
        source.Volume = 0.5f;

        source.Play();
        // Muting sets the voice's volume to 0 instead of stopping it, so the position still moves
        // on by 0.25.
        source.Muted = true;
        host.Advance(0.25);
        Assert.Equal(0.25f, source.Position, 3);
        // A jump stops the current voice and starts another one at the new position, with volume 0
        // because the source is still muted.
        source.Position = 1;
        source.Muted = false;
        Assert.True(source.Playing);
        // Playing goes on from 1, so this reaches exactly the clip's length. The sound ends by
        // itself, and no second "stop" is expected.
        host.Advance(source.Clip.Length - 1);
        Assert.False(source.Playing);

        Assert.Equal(["victory.wav 0.5 from 0", "volume 0", "stop", "victory.wav 0 from 1", "volume 0.5"], _calls);
    }

    /// <summary>
    /// The cases are no file, an empty file, other data under a WAV name, 24-bit stereo, and 16-bit
    /// sound with 6 channels. The last row puts a chunk of 3 bytes before the format; WAV pads odd
    /// chunks to an even length, so a reader must skip 4 bytes to find it.
    /// </summary>
    [Theory]
    [InlineData(null)]
    [InlineData("")]
    [InlineData("ID3 An MP3 file under another name, with a long head.")]
    [InlineData("RIFF....WAVEfmt ....\u0001\0\u0002\0..........\u0018\0data")]
    [InlineData("RIFF....WAVEfmt ....\u0001\0\u0006\0..........\u0010\0data")]
    [InlineData("RIFF....WAVEJUNK\u0003\0\0\0....fmt ....\u0001\0\u0006\0..........\u0010\0data")]
    public void Missing_or_unsupported_sound_file_is_silent_and_causes_a_warning(string? content)
    {
        var folder = Directory.CreateTempSubdirectory();
        if (content != null)
            File.WriteAllText(Path.Combine(folder.FullName, "horn.wav"), content);
        File.WriteAllText(Path.Combine(folder.FullName, "sounds.json"), """{ "clips": { "Horn": { "file": "horn.wav" } }, "music": {} }""");
        var warnings = new List<string>();
        using var host = new EngineHost();
        host.Sounds.Output = this;
        var source = host.Create("Radio").Add<AudioSource>();
        // Single requires that the broken entry still yields a clip. The folder is deleted before
        // playing, so playback cannot depend on it.
        source.Clip = AudioClip.LoadAll(folder.FullName, warnings).Single();
        folder.Delete(recursive: true);

        source.Play();
        host.Advance(0.1);

        Assert.False(source.Playing);
        Assert.Empty(_calls);
        Assert.Equal(["sound/sounds.json: 'Horn': there is no 'horn.wav' in mono or stereo, as OGG or 16-bit WAV; silence stands in for it."], warnings);
    }

    [Fact]
    public void Changing_the_clip_of_an_audio_source_stops_the_sound()
    {
        using var host = new EngineHost();
        host.Sounds.Output = this;
        var source = host.Create("Radio").Add<AudioSource>();
        source.Clip = Clips["VictorySfx"];
        source.Play();

        source.Clip = null;
        // The old voice must not receive this volume: "stop" has to remain the last call.
        source.Volume = 0.5f;

        Assert.Equal((false, 0f, "stop"), (source.Playing, source.Position, _calls[^1]));
    }

    [Fact]
    public void Sound_effect_is_not_repeated_before_its_minimum_gap_has_passed()
    {
        using var host = new EngineHost();
        host.Sounds.Output = this;
        var source = host.Create("Radio").Add<AudioSource>();

        for (var i = 0; i < 10; i++)
        {
            source.PlayOnce(Clips["ButtonClick"]);
            source.PlayOnce(Clips["PopupShow"], volume: 0.5f);
            host.Advance(1 / 60.0);
        }

        // Ten frames last about 0.167 seconds. With a gap of 0.05, for example, 0.167 / 0.05 = 3.3
        // is rounded up to 4, and 3 to 5 calls pass, as frames rarely meet the gap exactly.
        Assert.Equal(Math.Ceiling(10 / 60.0 / Clips["ButtonClick"].Gap), _calls.Count(h => h == "button-click.wav 1"), 1.0);
        // The other clip is requested in the same frames and still gets through, so the gap
        // applies to each clip separately.
        Assert.Contains("popup-show.wav 0.5", _calls);
    }

    [Fact]
    public void Each_audio_clip_has_existing_files_and_a_plausible_length()
    {
        Assert.All(Clips.Values, clip => Assert.All(clip.Files, file => Assert.True(File.Exists(file), file)));
        Assert.All(Clips.Values, clip => Assert.InRange(clip.Length, 0.02f, 600));
    }

    /// <summary>
    /// The invariant culture keeps the decimal point on every machine. Without "from", these
    /// entries differ from those of Play.
    /// </summary>
    void IAudioOutput.PlayOnce(string file, float volume) => _calls.Add(FormattableString.Invariant($"{Path.GetFileName(file)} {volume:0.##}"));

    IVoice IAudioOutput.Play(string file, float volume, bool loops, float from)
    {
        _calls.Add(FormattableString.Invariant($"{Path.GetFileName(file)} {volume:0.##} from {from}"));
        return new Voice(_calls);
    }

    private sealed class Voice(List<string> calls) : IVoice
    {
        public float Volume
        {
            set => calls.Add(FormattableString.Invariant($"volume {value:0.##}"));
        }

        public void Stop() => calls.Add("stop");
    }
}
