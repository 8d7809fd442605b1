using Engine.Content;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Client;
using Taloran.Client.Metagame.Model;
using Taloran.Client.Views.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Factory;

namespace Taloran.Client.Views.Cards;

/// <summary>Upgrades a card and celebrates it. Other screens only update the player's coins, gems and experience when this one closes.</summary>
public sealed class CardUpgradeViewController(Template template, CardFactory cardFactory, CardCollectionClient client, PlayerCache playerCache)
    : CloseableViewController<CardUpgradeView>(template)
{
    /// <param name="hardCost">The gems that replace missing coins, or 0.</param>
    public void Setup(Card card, BuildingCardData data, int hardCost)
    {
        playerCache.LockCacheUpdated();
        View.Setup(card, data, UnitAttribute.Describe(cardFactory.CreateCard(data, card.Level), cardFactory.CreateCard(data, card.Level + 1)));
        client.UpgradeCard(card.CardId, hardCost);
    }

    protected override void OnDismiss() => playerCache.UnlockCacheUpdated(triggerNotify: true);
}
