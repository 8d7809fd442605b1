namespace Orvalis.Platform;

/// <summary>The player's data on this device.</summary>
public interface IPlatformPlayer
{
    string Name { get; }

    string PrivatePlayerId { get; }

    string PublicPlayerId { get; }

    /// <summary>The ID of the platform account, a UUID.</summary>
    string AccountId { get; }

    string AuthenticationToken { get; }

    DateTime BannedUntil { get; }

    string BanReason { get; }
}

public static class PlatformPlayerExtensions
{
    /// <summary>Whether two players have the same account ID, token and ban.</summary>
    public static bool IsEqualTo(this IPlatformPlayer player, IPlatformPlayer otherPlayer) => GetAccountState(player) == GetAccountState(otherPlayer);

    private static (string, string, string, long) GetAccountState(IPlatformPlayer player) =>
        (player.AccountId, player.AuthenticationToken, player.BanReason, player.BannedUntil.Ticks / TimeSpan.TicksPerSecond);
}
