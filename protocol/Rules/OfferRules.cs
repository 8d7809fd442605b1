using Taloran.Client.Metagame.Model;
using Taloran.Shared.Protos;

namespace Taloran.Shared.Rules;

/// <summary>The price and the stock of offers.</summary>
public static class OfferRules
{
    extension(Offer offer)
    {
        /// <summary>The price of the next unit in the offer's own currency. It rises with each purchase.</summary>
        public int NextPrice => checked((offer.Payment?.Direct?.Quantity ?? 0) * (offer.Bought + 1));

        public bool CostsSoft => offer.Payment?.Direct?.Currency == Currencies.Soft;

        public bool IsSoldOut => offer.Stock < 1;

        /// <summary>The price of the next unit in coins or gems. This is 0 for an offer that is paid for with money.</summary>
        public OrderPrice Price => offer.CostsSoft ? new OrderPrice(offer.NextPrice, 0) : new OrderPrice(0, offer.NextPrice);

        /// <summary>Removes a unit from the stock and returns its items.</summary>
        public OrderItem[] TakeFromStock()
        {
            offer.Bought++;
            offer.Stock--;
            return OrderItem.CreateItems(offer);
        }
    }
}
