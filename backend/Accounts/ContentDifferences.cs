using System.Collections.Frozen;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Protos;

namespace Taloran.Backend.Accounts;

/// <summary>How the game on a device differs from the content of these servers, as its host may have added to that.</summary>
/// <param name="HasSameBattles">Whether the player sees a battle as others fight it.</param>
/// <param name="Missing">The cards that the game could not show, and so shall not get.</param>
public sealed record ContentDifferences(bool HasSameBattles, IReadOnlySet<string> Missing)
{
    /// <summary>A game with the same content; one that does not tell passes for it.</summary>
    public static ContentDifferences None { get; } = new(true, FrozenSet<string>.Empty);

    public static ContentDifferences Compare(KnownContent? clientContent, GameData game) => clientContent == null || clientContent.Battles == game.Checksum
        ? None
        : new ContentDifferences(false, game.CardDataset.Select(static card => card.Key).Except(clientContent.Cards).ToFrozenSet());
}
