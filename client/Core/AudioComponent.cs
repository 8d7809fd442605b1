using Engine.Audio;
using Engine.Content;
using Engine.Scenes;

namespace Taloran.Client.Views.Core;

/// <summary>Holds the audio sources for music and sounds, and most of the clips that they play.</summary>
public sealed class AudioComponent : Component
{
    [Authored]
    public AudioSource MusicAudioSource { get; private set; } = null!;

    [Authored]
    public AudioSource SFXAudioSource { get; private set; } = null!;

    [Authored]
    public AudioClip MainMenuBackgroundMusic { get; private set; } = null!;

    [Authored]
    public AudioClip BattleBackgroundMusic { get; private set; } = null!;

    [Authored]
    public AudioClip ButtonClick { get; private set; } = null!;

    [Authored]
    public AudioClip BackButtonClick { get; private set; } = null!;

    [Authored]
    public AudioClip BattleButtonClick { get; private set; } = null!;

    [Authored]
    public AudioClip PopupShow { get; private set; } = null!;

    [Authored]
    public AudioClip PopupClose { get; private set; } = null!;

    [Authored]
    public AudioClip PlayerLevelUpSfx { get; private set; } = null!;

    [Authored]
    public AudioClip CardUpgradeSfx { get; private set; } = null!;

    [Authored]
    public AudioClip StatUpgradeSfx { get; private set; } = null!;

    [Authored]
    public AudioClip ArenaSlideSfx { get; private set; } = null!;

    [Authored]
    public AudioClip ArenaDemotionSfx { get; private set; } = null!;

    [Authored]
    public AudioClip ArenaPromotionSfx { get; private set; } = null!;

    [Authored]
    public AudioClip OpenChestSfx { get; private set; } = null!;

    [Authored]
    public AudioClip ReceivedChestSfx { get; private set; } = null!;

    [Authored]
    public AudioClip UnlockChestSfx { get; private set; } = null!;

    [Authored]
    public AudioClip CommonCardFlipSfx { get; private set; } = null!;

    [Authored]
    public AudioClip RareCardFlipSfx { get; private set; } = null!;

    [Authored]
    public AudioClip EpicCardFlipSfx { get; private set; } = null!;

    [Authored]
    public AudioClip CommonCardAnimationSfx { get; private set; } = null!;

    [Authored]
    public AudioClip RareCardAnimationSfx { get; private set; } = null!;

    [Authored]
    public AudioClip EpicCardAnimationSfx { get; private set; } = null!;

    [Authored]
    public AudioClip OpenChestAnimationSfx { get; private set; } = null!;

    [Authored]
    public AudioClip CardPackSfx { get; private set; } = null!;

    [Authored]
    public AudioClip AttackSfx { get; private set; } = null!;

    [Authored]
    public AudioClip DeathSfx { get; private set; } = null!;

    [Authored]
    public AudioClip WalkSfx { get; private set; } = null!;

    [Authored]
    public AudioClip GoldReadySfx { get; private set; } = null!;

    [Authored]
    public AudioClip TroopSpawnSfx { get; private set; } = null!;

    [Authored]
    public AudioClip CastleExplosionSfx { get; private set; } = null!;

    [Authored]
    public AudioClip VictorySfx { get; private set; } = null!;

    [Authored]
    public AudioClip DefeatSfx { get; private set; } = null!;

    [Authored]
    public AudioClip ErrorSfx { get; private set; } = null!;

    [Authored]
    public AudioClip StickerSfx { get; private set; } = null!;
}
