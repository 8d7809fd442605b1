using Taloran.Shared.Game.Data;

namespace Taloran.Shared.Game.Model;

public sealed class CollectorCard(CollectorCardData cardData, int level, CollectorAttributes attributes)
    : BaseCard<CollectorCardData>(cardData, level)
{
    public CollectorAttributes Attributes => attributes;
}
