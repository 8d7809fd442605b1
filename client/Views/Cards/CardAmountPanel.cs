using Engine.Content;
using Engine.Scenes;
using Taloran.Client.Metagame.Model;
using Taloran.Client.Views.Common;

namespace Taloran.Client.Views.Cards;

/// <summary>Shows how many copies of a card the player has and whether they are enough for the next level.</summary>
public sealed class CardAmountPanel : PercentageBar
{
    [Authored]
    private SceneObject _cardAmountLevelUpArrow = null!;

    public void SetupWithCard(Card card)
    {
        SetVisible(card.UpgradeData != null);
        if (card.UpgradeData is not { } upgrade)
            return;
        Setup(card.Amount, upgrade.Copies, card.IsAtLevelMax);
        _cardAmountLevelUpArrow.ActiveSelf = card.CanUpgrade;
    }
}
