using Taloran.Shared.Protos;

namespace Taloran.Client.Metagame.Model;

public static class OfferPrice
{
    extension(Offer offer)
    {
        /// <summary>What the next piece costs in the offer's own currency: the more were bought, the dearer.</summary>
        public int NextPrice => checked((offer.Payment?.Direct?.Quantity ?? 0) * (offer.Bought + 1));

        public bool CostsSoft => offer.Payment?.Direct?.Currency == "soft";

        public bool IsSoldOut => offer.Stock < 1;
    }
}
