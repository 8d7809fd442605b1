namespace Orvalis.Platform;

/// <param name="OnInviteClaimed">Hears how it went when the player followed a friend's invitation.</param>
public sealed record FriendsOptions(Action<Result<FriendshipStarted>>? OnInviteClaimed = null);

/// <param name="IsFirstTime">Whether the two were no friends before.</param>
public sealed record FriendshipStarted(bool IsFirstTime);
