using System.Collections.Frozen;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Protos;

namespace Taloran.Backend.Accounts;

/// <summary>How a client's content differs from the server's. The operator may have added content to the server.</summary>
/// <param name="HasSameBattles">Whether the client has the same content for battles. If not, the player only fights bots.</param>
/// <param name="UnsupportedCards">Cards that the client cannot show, so the player must not get them.</param>
public sealed record ContentDifferences(bool HasSameBattles, IReadOnlySet<string> UnsupportedCards)
{
    /// <summary>No differences. Also used for clients that do not report their content.</summary>
    public static ContentDifferences None { get; } = new(true, FrozenSet<string>.Empty);

    public static ContentDifferences Compare(KnownContent? clientContent, GameData game) => clientContent == null || clientContent.Battles == game.Checksum
        ? None
        : new ContentDifferences(false, game.CardDataset.Select(static card => card.Key).Except(clientContent.Cards).ToFrozenSet());
}
