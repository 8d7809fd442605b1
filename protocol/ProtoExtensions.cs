using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Protos;

/// <summary>Converts cards between messages and matches.</summary>
public static class ProtoExtensions
{
    public static List<CardKey> AsKeys(this IEnumerable<Profile.Types.Card> cards) => [.. cards.Select(AsKey)];

    public static CardKey AsKey(this Profile.Types.Card card) => new(card.Id, card.Level);

    public static List<Profile.Types.Card> AsCards(this IEnumerable<CardKey> keys) => [.. keys.Select(AsCard)];

    public static Profile.Types.Card AsCard(this CardKey key) => new() { Id = key.Key, Level = key.Level };
}
