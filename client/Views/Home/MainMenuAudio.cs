/*
 * Plays the sounds of the home page through one shared audio source: the public Play methods pass
 * their clip to the private Play, and Stop switches the source off again.
 */
using Engine.Audio;
using Engine.Content;
using Engine.Scenes;
using Taloran.Client.App;

namespace Taloran.Client.Views.Home;

/// <summary>Sounds for the controls of the home page. Each one stops the previous one.</summary>
public sealed class MainMenuAudio : Component
{
    [Authored]
    private AudioSource _source = null!;

    [Authored]
    private AudioClip _buttonPress = null!;

    [Authored]
    private AudioClip _rankUp = null!;

    [Authored]
    private AudioClip _error = null!;

    [Authored]
    private AudioClip _startBattle = null!;

    public void PlayButton() => Play(_buttonPress);

    public void PlayRankUp() => Play(_rankUp);

    public void PlayError() => Play(_error);

    public void PlayStartBattle() => Play(_startBattle);

    public void Stop()
    {
        _source.Stop();
        _source.Enabled = false;
    }

    /// <summary>
    /// Mutes the source instead of skipping playback when sound effects are off, and reads that
    /// setting anew at each call.
    /// </summary>
    private void Play(AudioClip clip)
    {
        (_source.Enabled, _source.Muted, _source.Clip) = (true, !Settings.SfxEnabled, clip);
        _source.Play();
    }
}
