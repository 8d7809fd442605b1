using Taloran.Shared.Game.Data;

namespace Taloran.Shared.Game.Model;

public sealed class TowerCard(TowerCardData cardData, int level, TowerAttributes attributes) : BaseCard<TowerCardData>(cardData, level)
{
    public TowerAttributes Attributes => attributes;

    public override Tier RequiredTier => CardData.Data.RequiredTier;
}
