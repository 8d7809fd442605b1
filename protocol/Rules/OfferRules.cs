using Taloran.Client.Metagame.Model;
using Taloran.Shared.Protos;

namespace Taloran.Shared.Rules;

/// <summary>What offers cost and how they run out.</summary>
public static class OfferRules
{
    extension(Offer offer)
    {
        /// <summary>What the next piece costs in the offer's own currency: the more were bought, the dearer.</summary>
        public int NextPrice => checked((offer.Payment?.Direct?.Quantity ?? 0) * (offer.Bought + 1));

        public bool CostsSoft => offer.Payment?.Direct?.Currency == Currencies.Soft;

        public bool IsSoldOut => offer.Stock < 1;

        /// <summary>The price of the next piece. It is free here when it was paid for with money.</summary>
        public OrderPrice Price => offer.CostsSoft ? new OrderPrice(offer.NextPrice, 0) : new OrderPrice(0, offer.NextPrice);

        /// <summary>Takes a piece from the stock, and answers what it consists of.</summary>
        public OrderItem[] Take()
        {
            offer.Bought++;
            offer.Stock--;
            return OrderItem.CreateItems(offer);
        }
    }
}
