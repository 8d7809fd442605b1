using Taloran.Shared.Game.Data;

namespace Taloran.Shared.Game.Model;

public sealed class BarrackCard(BarrackCardData cardData, int level, TroopAttributes troopAttributes, BarrackAttributes barrackAttributes)
    : BaseCard<BarrackCardData>(cardData, level)
{
    public TroopAttributes TroopAttributes => troopAttributes;

    public BarrackAttributes BarrackAttributes => barrackAttributes;

    public override Tier RequiredTier => CardData.Data.RequiredTier;
}
