namespace Orvalis.Platform;

/// <summary>Lets players invite each other and tells who is whose friend. Nothing is asked before the player is signed in.</summary>
public interface IFriendsService
{
    /// <summary>Makes a link that makes friends of the player and whoever follows it.</summary>
    Task<Result<string>> GenerateInviteLink(bool copyToClipboard);

    /// <param name="nextCursor">Where the last page ended; null or empty for the first one.</param>
    Task<Result<Paginated<Relationships>>> ListAllRelationships(string? nextCursor = null);

    Task<Result> CreateRelationshipInvite(string destinationAccountId);

    Task<Result<FriendshipStarted>> AcceptRelationshipInvite(string destinationAccountId);

    Task<Result> CancelRelationshipInvite(string destinationAccountId);

    Task<Result> RejectRelationshipInvite(string destinationAccountId);
}

/// <param name="NextCursor">Where the next page begins.</param>
public sealed record Paginated<T>(T Items, string? NextCursor);

public sealed record Relationships(IReadOnlyList<Friend> Friends, IReadOnlyList<Invite> Outgoing, IReadOnlyList<Invite> Incoming);

public sealed record Friend(string AccountId = "", DateTime Since = default);

/// <param name="AccountId">The other player.</param>
public sealed record Invite(string AccountId = "");
