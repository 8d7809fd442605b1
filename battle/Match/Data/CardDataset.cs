namespace Taloran.Shared.Game.Data;

public sealed class CardDataset(IEnumerable<CardData> cards) : Dataset<string, CardData>(cards, static card => card.Key)
{
    /// <summary>The card that gives every side its castle.</summary>
    public CastleCardData CastleCard => this.OfType<CastleCardData>().First(static card => !card.Exclude);
}
