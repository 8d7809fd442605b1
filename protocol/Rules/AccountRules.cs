using Taloran.Client.Metagame.Model;
using Taloran.Shared.Protos;
using Card = Taloran.Client.Metagame.Model.Card;

namespace Taloran.Shared.Rules;

/// <summary>The rules of buying, opening and upgrading, for servers and devices alike.</summary>
public static class AccountRules
{
    extension(IAccount account)
    {
        public void Pay(OrderPrice price)
        {
            account.Pay(Currencies.Soft, price.SoftPrice);
            account.Pay(Currencies.Hard, price.HardPrice);
        }

        /// <summary>Hands out goods. Of a chest there is one, whatever its amount.</summary>
        public void Grant(IEnumerable<OrderItem> goods)
        {
            foreach (var item in goods)
            {
                switch (item.OrderItemType)
                {
                    case OrderItemType.Chest:
                        account.AddChest(ChestCategories.Store, item.ItemId);
                        break;
                    case OrderItemType.Card:
                        account.AddCard(item.ItemId, item.Amount);
                        break;
                    case OrderItemType.Currency:
                        account.Earn(item.ItemId, item.Amount);
                        break;
                }
            }
        }

        /// <summary>Raises a card by a level.</summary>
        /// <param name="hardCost">The gems that stand in for missing coins; all coins go too then.</param>
        public void Upgrade(Card card, int hardCost)
        {
            var upgrade = card.UpgradeData ?? throw new ArgumentException($"{card.CardId} has reached its last level.", nameof(card));
            account.Pay(Currencies.Hard, hardCost);
            account.Pay(Currencies.Soft, hardCost > 0 ? account.Soft : upgrade.SoftCost);
            account.AddExperience(upgrade.GivenExperience);
            account.LevelUpCard(card.CardId);
        }

        /// <summary>Takes a chest away that was opened.</summary>
        public void Empty(string category, int id, string type)
        {
            account.AddPoints(type);
            account.RemoveChest(category, id);
        }

        /// <summary>Takes what was in a chest or a piggy bank; answers for each card whether it is new to the player.</summary>
        public IReadOnlyList<bool> Collect(OpenChestResponse loot)
        {
            var news = loot.Cards.Select(card => account.AddCard(card.Id, card.Copies)).ToArray();
            account.Earn(Currencies.Soft, loot.Soft);
            account.Earn(Currencies.Hard, loot.Hard);
            return news;
        }
    }
}
