using Engine.Content;
using Taloran.Client.Views.Core;
using Taloran.Shared.Game.Factory;

namespace Taloran.Client.Views.Progress;

/// <summary>Celebrates the player's new level.</summary>
public sealed class LevelUpViewController(Template template, CardFactory cardFactory) : CloseableViewController<LevelUpView>(template)
{
    public void Setup(int currentLevel, int previousLevel) => View.Setup(currentLevel, GetCastleHealth(previousLevel), GetCastleHealth(currentLevel));

    private int GetCastleHealth(int level) => cardFactory.CreateCastleCard(level).Attributes.MaxHealth;
}
