namespace Orvalis.Platform;

/// <param name="OnInviteClaimed">Called with the result after the player has followed another player's invitation link.</param>
public sealed record FriendsOptions(Action<Result<FriendshipStarted>>? OnInviteClaimed = null);

/// <param name="IsFirstTime">Whether the two players have never been friends before.</param>
public sealed record FriendshipStarted(bool IsFirstTime);
