using Newtonsoft.Json;
using Orvalis.Platform.Networking;

namespace Orvalis.Platform.Friends;

internal static class FriendsEndpoints
{
    public static readonly Endpoint<object?, InviteToken> CreateToken = Endpoint.Post<object?, InviteToken>("/api/v1/invites/token");

    public static readonly Endpoint<InviteToken, FriendshipResponse> ClaimToken = Endpoint.Post<InviteToken, FriendshipResponse>("/api/v1/invites/token/claim");

    public static readonly Endpoint<Destination, object> Create = Endpoint.Post<Destination, object>("/api/v1/invites/create");

    public static readonly Endpoint<Destination, FriendshipResponse> Accept = Endpoint.Post<Destination, FriendshipResponse>("/api/v1/invites/accept");

    public static readonly Endpoint<Destination, object> Cancel = Endpoint.Post<Destination, object>("/api/v1/invites/cancel");

    public static readonly Endpoint<Destination, object> Reject = Endpoint.Post<Destination, object>("/api/v1/invites/reject");

    public static readonly Endpoint<string?, RelationshipsResponse> List = Endpoint.Get<string?, RelationshipsResponse>(
        "/api/v1/relationships",
        static cursor => string.IsNullOrEmpty(cursor) ? [] : [("cursor", cursor)]);
}

/// <summary>A token for links: whoever claims it becomes a friend of the player who created it.</summary>
internal sealed record InviteToken([property: JsonProperty("token")] string? Token);

internal sealed record Destination(string DestinationAccountId);

internal sealed record FriendshipResponse([property: JsonProperty("firstTime")] bool IsFirstTime);

internal sealed record RelationshipsResponse(
    IReadOnlyList<Friend?>? Friends,
    IReadOnlyList<Invite?>? IncomingInvites,
    IReadOnlyList<Invite?>? OutgoingInvites,
    string? NextCursor);
