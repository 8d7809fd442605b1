namespace Orvalis.Platform.Account;

/// <summary>Creates, signs in and links the player's account at the platform. Everything here belongs to the main thread.</summary>
public interface IPlatformAccountManager
{
    /// <summary>Signs the stored account in, or makes one when there is none.</summary>
    void CreateOrAuthenticate(Action<PlatformAuthenticationResult>? callback = null);

    /// <summary>Binds the account to the player's user at a provider, so that it can be found again from there.</summary>
    void AssociateAccountWithProvider(ProviderType providerType, Action success, Action<AccountAssociationError> failure);

    void DisassociateAccountFromProvider(ProviderType providerType, Action? success, Action<AccountDisassociationError>? failure);

    /// <summary>Changes this device over to the account that the player's user at a provider is bound to.</summary>
    void RecoverAccountFromProvider(ProviderType providerType, Action<IPlatformPlayer> success, Action<AccountRecoveryError> failure);

    void LoadAssociatedProviders(Action<IReadOnlyList<ProviderType>>? success, Action<ProviderAssociationLoadError> failure);

    bool Logout(ProviderType providerType);

    bool IsLogged(ProviderType providerType);

    bool IsAssociated(ProviderType providerType);

    bool IsProviderEnabled(ProviderType providerType);
}

/// <summary>How creating or signing in an account ended: with the player or with an error.</summary>
public sealed record PlatformAuthenticationResult(IPlatformPlayer? Player, PlatformAccountError? Error);

/// <param name="Code">The HTTP status, or a code of the platform's own below 0.</param>
public sealed record PlatformAccountError(int Code, string Message);
