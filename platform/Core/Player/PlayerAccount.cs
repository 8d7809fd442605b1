using Orvalis.Platform.Utilities;

namespace Orvalis.Platform.Account;

public sealed record PlayerAccount
{
    public string TenantId { get; init; } = "";

    public string Id { get; init; } = "";

    /// <summary>Proves that the account belongs to the player. Never log or show it.</summary>
    public string SecurityToken { get; init; } = "";

    public DateTime BannedUntil { get; init; }

    public string? BanReason { get; init; }

    public DateTime LastLogin { get; init; }

    public DateTime CreatedAt { get; init; }

    public DateTime UpdatedAt { get; init; }

    public PlayerAccountData AccountData { get; init; } = new();

    /// <summary>Whether the account has everything that is needed to sign in.</summary>
    internal bool CanSignIn => UUIDValidator.IsValidUUID(Id) && SecurityToken.Length > 0;

    public override string ToString() => $"PlayerAccount {Id}";
}

/// <summary>Information about the player's device for the account service.</summary>
public sealed record PlayerAccountData
{
    public string Fiu { get; init; } = "";

    public string BundleId { get; init; } = "";

    public string Platform { get; init; } = "";

    public string BuildNumber { get; init; } = "";

    public string DeviceType { get; init; } = "";

    public string ClientVersion { get; init; } = "";

    public string Language { get; init; } = "";

    public string OsVersion { get; init; } = "";

    public string Region { get; init; } = "";
}
