using Engine;
using Engine.Audio;
using Taloran.Client.App;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Views.Core;

/// <summary>Plays the music and sounds of the menus and battles.</summary>
public sealed class SceneAudio
{
    private AudioComponent _audioComponent = null!;

    /// <summary>The instance of the current host. Call <see cref="Initialize"/> before playing anything.</summary>
    public static SceneAudio Instance => EngineHost.Current!.Service<SceneAudio>();

    public void Initialize(AudioComponent component)
    {
        _audioComponent = component;
        LoadSettings();
    }

    /// <summary>Applies the player's sound settings.</summary>
    public void LoadSettings()
    {
        EnableMusicAudio(Settings.MusicEnabled);
        EnableSfxAudio(Settings.SfxEnabled);
    }

    public void EnableMusicAudio(bool enabled) => _audioComponent.MusicAudioSource.Muted = !enabled;

    public void EnableSfxAudio(bool enabled) => _audioComponent.SFXAudioSource.Muted = !enabled;

    public void PlayMusicForScene(SceneContext.State state) =>
        PlayMusic(state == SceneContext.State.Gameplay ? _audioComponent.BattleBackgroundMusic : _audioComponent.MainMenuBackgroundMusic, 0);

    /// <summary>Changes the music. Has no effect if the clip is already playing.</summary>
    /// <param name="startTime">The position at which the clip starts, in seconds.</param>
    public void PlayMusic(AudioClip newClip, int startTime)
    {
        var source = _audioComponent.MusicAudioSource;
        if (source.Clip == newClip && source.Playing)
            return;
        source.Enabled = true;
        source.Stop();
        source.Clip = newClip;
        source.Play();
        // Setting the position opens the file again, so this is only done if necessary.
        if (startTime != 0)
            source.Position = startTime;
    }

    /// <summary>Plays a sound once, without interrupting other sounds.</summary>
    public void PlaySfx(AudioClip clip, float volumeScale = 1) => _audioComponent.SFXAudioSource.PlayOnce(clip, volumeScale);

    public void PlayButtonClick() => PlaySfx(_audioComponent.ButtonClick);

    public void PlayBackButtonClick() => PlaySfx(_audioComponent.BackButtonClick);

    public void PlayBattleButtonClick() => PlaySfx(_audioComponent.BattleButtonClick);

    public void PlayShowPopup() => PlaySfx(_audioComponent.PopupShow);

    public void PlayClosePopup() => PlaySfx(_audioComponent.PopupClose);

    public void PlayPlayerLevelUpSound() => PlaySfx(_audioComponent.PlayerLevelUpSfx, 0.6f);

    public void PlayCardUpgradeSound() => PlaySfx(_audioComponent.CardUpgradeSfx, 0.6f);

    public void PlayStatChangeSound() => PlaySfx(_audioComponent.StatUpgradeSfx, 0.5f);

    public void PlayArenaSlideSound() => PlaySfx(_audioComponent.ArenaSlideSfx);

    public void PlayArenaPromotion() => PlaySfx(_audioComponent.ArenaPromotionSfx);

    public void PlayArenaDemotion() => PlaySfx(_audioComponent.ArenaDemotionSfx);

    public void PlayOpenChestAnimation() => PlaySfx(_audioComponent.OpenChestAnimationSfx);

    public void PlayReceivedChestSound() => PlaySfx(_audioComponent.ReceivedChestSfx);

    public void PlayUnlockChestSound() => PlaySfx(_audioComponent.UnlockChestSfx);

    public void PlayOpenChestSound() => PlaySfx(_audioComponent.OpenChestSfx);

    /// <summary>Plays the sound for turning over a card.</summary>
    public void PlayCardFlip(CardRarity rarity) => PlaySfx(rarity switch
    {
        CardRarity.Rare => _audioComponent.RareCardFlipSfx,
        CardRarity.Epic or CardRarity.Legendary => _audioComponent.EpicCardFlipSfx,
        _ => _audioComponent.CommonCardFlipSfx,
    });

    /// <summary>Plays the sound for revealing a new card.</summary>
    public void PlayCardAnimation(CardRarity rarity) => PlaySfx(rarity switch
    {
        CardRarity.Rare => _audioComponent.RareCardAnimationSfx,
        CardRarity.Epic or CardRarity.Legendary => _audioComponent.EpicCardAnimationSfx,
        _ => _audioComponent.CommonCardAnimationSfx,
    });

    public void PlayCardPack() => PlaySfx(_audioComponent.CardPackSfx);

    public void PlayVictory() => PlaySfx(_audioComponent.VictorySfx);

    public void PlayDefeat() => PlaySfx(_audioComponent.DefeatSfx);

    public void PlayError() => PlaySfx(_audioComponent.ErrorSfx);

    public void PlaySticker() => PlaySfx(_audioComponent.StickerSfx);

    public void PlayGoldCollected() => PlaySfx(_audioComponent.GoldReadySfx);

    public void PlayTroopSpawn() => PlaySfx(_audioComponent.TroopSpawnSfx);

    public void PlayCastleExplosion() => PlaySfx(_audioComponent.CastleExplosionSfx);

    public void PlayAttackSound() => PlaySfx(_audioComponent.AttackSfx);

    public void PlayDeathSound() => PlaySfx(_audioComponent.DeathSfx);

    public void PlayWalkSound() => PlaySfx(_audioComponent.WalkSfx);
}
