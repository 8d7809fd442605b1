using Engine.Content;
using Engine.Interface;
using Taloran.Client.Views.Cards;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Progress;

/// <summary>Celebrates the player's new level, which makes the castle stronger.</summary>
public sealed class LevelUpView : LevelCountView
{
    private const float Delay = 1.1f;

    [Authored]
    private Text _castleHealthText = null!;

    public void Setup(int currentLevel, int previousHealth, int currentHealth)
    {
        CountUp(currentLevel, Delay, new Stat(_castleHealthText, previousHealth, currentHealth));
        SceneAudio.Instance.PlayPlayerLevelUpSound();
    }
}
