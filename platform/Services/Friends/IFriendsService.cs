namespace Orvalis.Platform;

/// <summary>Friends and invitations between players. Requests wait until the player has signed in.</summary>
public interface IFriendsService
{
    /// <summary>Creates a link. Whoever follows it becomes a friend of the player.</summary>
    Task<Result<string>> GenerateInviteLink(bool copyToClipboard);

    /// <param name="nextCursor">The cursor from the previous page. For the first page, null or an empty string.</param>
    Task<Result<Paginated<Relationships>>> ListAllRelationships(string? nextCursor = null);

    Task<Result> CreateRelationshipInvite(string destinationAccountId);

    Task<Result<FriendshipStarted>> AcceptRelationshipInvite(string destinationAccountId);

    Task<Result> CancelRelationshipInvite(string destinationAccountId);

    Task<Result> RejectRelationshipInvite(string destinationAccountId);
}

public sealed record Paginated<T>(T Items, string? NextCursor);

public sealed record Relationships(IReadOnlyList<Friend> Friends, IReadOnlyList<Invite> Outgoing, IReadOnlyList<Invite> Incoming);

public sealed record Friend(string AccountId = "", DateTime Since = default);

/// <param name="AccountId">The ID of the other player.</param>
public sealed record Invite(string AccountId = "");
