using Taloran.Client.Metagame.Model;
using Taloran.Shared.Protos;
using Card = Taloran.Client.Metagame.Model.Card;

namespace Taloran.Shared.Rules;

/// <summary>The rules for buying items, opening chests and upgrading cards, on servers and clients alike.</summary>
public static class AccountRules
{
    extension(IAccount account)
    {
        public void Pay(OrderPrice price)
        {
            account.Pay(Currencies.Soft, price.SoftPrice);
            account.Pay(Currencies.Hard, price.HardPrice);
        }

        /// <summary>Adds items to the account. An item with a chest adds one chest, whatever its amount.</summary>
        public void Grant(IEnumerable<OrderItem> items)
        {
            foreach (var item in items)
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

        /// <summary>Raises a card by one level.</summary>
        /// <param name="hardCost">The gems that replace missing coins. If this is above 0, all coins are spent too.</param>
        public void Upgrade(Card card, int hardCost)
        {
            var upgrade = card.UpgradeData ?? throw new ArgumentException($"{card.CardId} has reached its last level.", nameof(card));
            account.Pay(Currencies.Hard, hardCost);
            account.Pay(Currencies.Soft, hardCost > 0 ? account.Soft : upgrade.SoftCost);
            account.AddExperience(upgrade.GivenExperience);
            account.LevelUpCard(card.CardId);
        }

        /// <summary>Removes a chest that was opened and adds its points to the piggy bank.</summary>
        public void RemoveOpenedChest(string category, int id, string type)
        {
            account.AddPoints(type);
            account.RemoveChest(category, id);
        }

        /// <summary>Adds the contents of a chest or a piggy bank to the account. Returns for each card whether it is new to the player.</summary>
        public IReadOnlyList<bool> Collect(OpenChestResponse loot)
        {
            var areNew = loot.Cards.Select(card => account.AddCard(card.Id, card.Copies)).ToArray();
            account.Earn(Currencies.Soft, loot.Soft);
            account.Earn(Currencies.Hard, loot.Hard);
            return areNew;
        }
    }
}
