using Taloran.Shared.Game.Data;

namespace Taloran.Shared.Game.Model;

public sealed class CastleCard(CastleCardData cardData, int level, CastleAttributes attributes, CastleWallAttributes wallAttributes)
    : BaseCard<CastleCardData>(cardData, level)
{
    public CastleAttributes Attributes => attributes;

    public CastleWallAttributes WallAttributes => wallAttributes;
}
