using Orvalis.Platform.Utilities;

namespace Orvalis.Platform.Economy;

/// <summary>Whoever is signed in when a purchase begins. Another one who comes meanwhile neither pays for it nor gets it.</summary>
internal sealed class Customer(OrvalisPlatform platform)
{
    /// <summary>Tells the game why nothing came of what it wanted for the last account.</summary>
    public static readonly Error AccountChanged = new("AccountChanged", "Another account has been signed in meanwhile");

    public string AccountId { get; } = platform.Identification.Player.AccountId;

    public bool IsSignedIn => !platform.IsDisposed && platform.Identification.Player.AccountId == AccountId;
}
