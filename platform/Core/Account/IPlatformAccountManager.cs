namespace Orvalis.Platform.Account;

/// <summary>
/// Creates the player's platform account, signs in, and associates the account with login providers. Use it only on the
/// main thread.
/// </summary>
public interface IPlatformAccountManager
{
    /// <summary>Signs in with the stored account, or creates one if there is none.</summary>
    void CreateOrAuthenticate(Action<PlatformAuthenticationResult>? callback = null);

    /// <summary>
    /// Associates the account with the player's login at a provider so that the player can recover it on another device.
    /// </summary>
    void AssociateAccountWithProvider(ProviderType providerType, Action success, Action<AccountAssociationError> failure);

    void DisassociateAccountFromProvider(ProviderType providerType, Action? success, Action<AccountDisassociationError>? failure);

    /// <summary>Switches this device to the account that is associated with the player's login at a provider.</summary>
    void RecoverAccountFromProvider(ProviderType providerType, Action<IPlatformPlayer> success, Action<AccountRecoveryError> failure);

    void LoadAssociatedProviders(Action<IReadOnlyList<ProviderType>>? success, Action<ProviderAssociationLoadError> failure);

    bool Logout(ProviderType providerType);

    bool IsLogged(ProviderType providerType);

    bool IsAssociated(ProviderType providerType);

    bool IsProviderEnabled(ProviderType providerType);
}

/// <summary>The result of creating an account or signing in: either the player or an error.</summary>
public sealed record PlatformAuthenticationResult(IPlatformPlayer? Player, PlatformAccountError? Error);

/// <param name="Code">The HTTP status, 0 without a response, or one of the platform's own negative codes.</param>
public sealed record PlatformAccountError(int Code, string Message);
