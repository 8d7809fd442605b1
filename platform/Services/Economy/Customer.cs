using Orvalis.Platform.Utilities;

namespace Orvalis.Platform.Economy;

/// <summary>
/// The player who started a purchase or another request to the store. If another player signs in before the request is complete,
/// that player neither pays nor receives anything.
/// </summary>
internal sealed class Customer(OrvalisPlatform platform)
{
    /// <summary>The error for operations that were started for the previous account.</summary>
    public static readonly Error AccountChanged = new("AccountChanged", "The player has switched to another account");

    public string AccountId { get; } = platform.Identification.Player.AccountId;

    public bool IsSignedIn => !platform.IsDisposed && platform.Identification.Player.AccountId == AccountId;
}
