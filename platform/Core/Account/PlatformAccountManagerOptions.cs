namespace Orvalis.Platform;

/// <param name="FacebookInitializationHandler">Called when the social-login SDK is ready.</param>
/// <param name="DisableAutomaticAuthentication">Whether the game itself says when to sign in.</param>
public sealed record PlatformAccountManagerOptions(Action? FacebookInitializationHandler = null, bool DisableAutomaticAuthentication = false);
