using Newtonsoft.Json;

namespace Orvalis.Platform.Account;

/// <summary>A player's account at the platform.</summary>
[JsonObject(ItemNullValueHandling = NullValueHandling.Ignore)]
public sealed record PlayerAccount
{
    [JsonProperty("tenantId")]
    public string TenantId { get; init; } = "";

    [JsonProperty("id")]
    public string Id { get; init; } = "";

    /// <summary>Proves that the account is the player's; never log or show it.</summary>
    [JsonProperty("securityToken")]
    public string SecurityToken { get; init; } = "";

    [JsonProperty("bannedUntil")]
    public DateTime BannedUntil { get; init; }

    [JsonProperty("banReason")]
    public string? BanReason { get; init; }

    [JsonProperty("lastLogin")]
    public DateTime LastLogin { get; init; }

    [JsonProperty("createdAt")]
    public DateTime CreatedAt { get; init; }

    [JsonProperty("updatedAt")]
    public DateTime UpdatedAt { get; init; }

    [JsonProperty("accountData")]
    public PlayerAccountData AccountData { get; init; } = new();

    public override string ToString() => $"PlayerAccount {Id}";
}

/// <summary>What the account service is told about the player's device.</summary>
[JsonObject(ItemNullValueHandling = NullValueHandling.Ignore)]
public sealed record PlayerAccountData
{
    [JsonProperty("fiu")]
    public string Fiu { get; init; } = "";

    [JsonProperty("bundleId")]
    public string BundleId { get; init; } = "";

    [JsonProperty("platform")]
    public string Platform { get; init; } = "";

    [JsonProperty("buildNumber")]
    public string BuildNumber { get; init; } = "";

    [JsonProperty("deviceType")]
    public string DeviceType { get; init; } = "";

    [JsonProperty("clientVersion")]
    public string ClientVersion { get; init; } = "";

    [JsonProperty("language")]
    public string Language { get; init; } = "";

    [JsonProperty("osVersion")]
    public string OsVersion { get; init; } = "";

    [JsonProperty("region")]
    public string Region { get; init; } = "";
}
