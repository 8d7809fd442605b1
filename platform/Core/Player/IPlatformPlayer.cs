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

public static class PlatformPlayerExtensions
{
    /// <summary>Whether two records say the same of a player's account.</summary>
    public static bool IsEqualTo(this IPlatformPlayer player, IPlatformPlayer otherPlayer) => Describe(player) == Describe(otherPlayer);

    private static (string, string, string, long) Describe(IPlatformPlayer player) =>
        (player.AccountId, player.AuthenticationToken, player.BanReason, player.BannedUntil.Ticks / TimeSpan.TicksPerSecond);
}
