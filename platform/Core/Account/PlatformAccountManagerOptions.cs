namespace Orvalis.Platform;

/// <param name="FacebookInitializationHandler">Called when the Facebook SDK is ready.</param>
/// <param name="DisableAutomaticAuthentication">Whether the game itself decides when to sign in.</param>
public sealed record PlatformAccountManagerOptions(Action? FacebookInitializationHandler = null, bool DisableAutomaticAuthentication = false);
