namespace Orvalis.Platform;

/// <summary>The player as this device knows them.</summary>
public interface IPlatformPlayer
{
    string Name { get; }

    string PrivatePlayerId { get; }

    string PublicPlayerId { get; }

    /// <summary>The id of the platform account, a UUID.</summary>
    string AccountId { get; }

    string AuthenticationToken { get; }

    DateTime BannedUntil { get; }

    string BanReason { get; }
}
