namespace Taloran.Shared.Game.Data;

public sealed class CardDataset(IEnumerable<CardData> cards) : Dataset<string, CardData>(cards, static card => card.Key)
{
    /// <summary>The castle card of all decks except those of tutorial battles, which choose their own.</summary>
    public CastleCardData CastleCard => this.OfType<CastleCardData>().First(static card => !card.Exclude);
}
