using Newtonsoft.Json;
using Orvalis.Platform.Networking;

namespace Orvalis.Platform.Friends;

/// <summary>What the friends service answers.</summary>
internal static class FriendsRoutes
{
    public static readonly Route<object?, InviteToken> CreateToken = Route.Post<object?, InviteToken>("/api/v1/invites/token");

    public static readonly Route<InviteToken, FriendshipAnswer> ClaimToken = Route.Post<InviteToken, FriendshipAnswer>("/api/v1/invites/token/claim");

    public static readonly Route<Destination, object> Create = Route.Post<Destination, object>("/api/v1/invites/create");

    public static readonly Route<Destination, FriendshipAnswer> Accept = Route.Post<Destination, FriendshipAnswer>("/api/v1/invites/accept");

    public static readonly Route<Destination, object> Cancel = Route.Post<Destination, object>("/api/v1/invites/cancel");

    public static readonly Route<Destination, object> Reject = Route.Post<Destination, object>("/api/v1/invites/reject");

    public static readonly Route<string?, RelationshipsAnswer> List = Route.Get<string?, RelationshipsAnswer>(
        "/api/v1/relationships",
        static cursor => string.IsNullOrEmpty(cursor) ? [] : [("cursor", cursor)]);
}

/// <summary>Makes friends of its maker and whoever claims it; it travels in links.</summary>
internal sealed record InviteToken(string? Token);

internal sealed record Destination(string DestinationAccountId);

internal sealed record FriendshipAnswer([property: JsonProperty("firstTime")] bool IsFirstTime);

internal sealed record RelationshipsAnswer(IReadOnlyList<Friend?>? Friends, IReadOnlyList<Invite?>? IncomingInvites, IReadOnlyList<Invite?>? OutgoingInvites, string? NextCursor);
