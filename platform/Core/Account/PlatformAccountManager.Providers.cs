using Engine.Loop;
using Orvalis.Platform.Networking;

namespace Orvalis.Platform.Account;

internal sealed partial class PlatformAccountManager
{
    private const int NotFound = 404;

    /// <summary>Hears when the player's account changes: old id, new id, provider, whether it is the account's first provider, whether the old account is lost.</summary>
    public Action<string, string, ProviderType, bool, bool>? AccountChanged { get; set; }

    public bool Logout(ProviderType providerType) => _logins.Logout(providerType);

    public bool IsLogged(ProviderType providerType) => _logins.Find(providerType)?.IsLogged == true;

    public bool IsAssociated(ProviderType providerType) => _logins.Find(providerType)?.IsAssociated == true;

    public bool IsProviderEnabled(ProviderType providerType) => _logins.Find(providerType)?.IsEnabled == true;

    public void AssociateAccountWithProvider(ProviderType providerType, Action success, Action<AccountAssociationError> failure) => Run(async () =>
    {
        var error = await Associate(providerType);
        if (error == null)
            success();
        else
            failure(error);
    });

    public void DisassociateAccountFromProvider(ProviderType providerType, Action? success, Action<AccountDisassociationError>? failure) => Run(async () =>
    {
        if (_file.Read() is not { } stored)
        {
            failure?.Invoke(new AccountDisassociationError(AccountDisassociationErrorType.InternalError, "Player not authenticated, you must authenticate before disassociating an account from a provider"));
            return;
        }
        var result = await _logins.DisassociateAccountFromPlayer(stored, providerType);
        result.Match(() => success?.Invoke(), error => failure?.Invoke(new AccountDisassociationError(AccountDisassociationErrorType.InternalError, error!.Message)));
    });

    public void RecoverAccountFromProvider(ProviderType providerType, Action<IPlatformPlayer> success, Action<AccountRecoveryError> failure) => Run(async () =>
    {
        var error = await Recover(providerType);
        if (error == null)
            success(_identification.Player);
        else
            failure(error);
    });

    public void LoadAssociatedProviders(Action<IReadOnlyList<ProviderType>>? success, Action<ProviderAssociationLoadError> failure) => Run(async () =>
    {
        if (_file.Read() is not { } stored)
        {
            failure(new ProviderAssociationLoadError("Player not Authenticated with the authentication service yet, you must authenticate before calling this method"));
            return;
        }
        var result = await _logins.GetAccountProviders(stored, update: true);
        result.Match(
            providers => success?.Invoke(providers),
            error => failure(new ProviderAssociationLoadError($"Failed to load associated providers. Error={error!.Message} ({CodeOf(error)})")));
    });

    private static void Run(Func<Task> flow) => flow().Detach();

    private static int CodeOf(Exception? error) => (error as ServiceException)?.Code ?? PlatformNetworkResponse<object>.InternalError;

    private async Task<AccountAssociationError?> Associate(ProviderType type)
    {
        AccountAssociationError Fail(AccountAssociationErrorType kind, string message, int? code = null, string? otherAccount = null)
        {
            _metrics.Association.Fail(code ?? kind.ToStatusCode(), type);
            return new AccountAssociationError(kind, message, otherAccount);
        }

        if (_file.Read() is not { } stored)
            return Fail(AccountAssociationErrorType.InternalError, "Player not authenticated with the Authentication Service yet, you must authenticate before calling this method");
        var login = await _logins.Login(type);
        if (!login.IsSuccessful)
            return Fail(AccountAssociationErrorType.LoginWithProviderFailed, login.Exception!.Message, CodeOf(login.Exception));

        var found = await _logins.RecoverAccount(type);
        var isFirstProvider = false;
        if (found.IsSuccessful)
        {
            if (found.Value.Id != stored.Id)
            {
                return Fail(
                    AccountAssociationErrorType.ProviderAlreadyAssociatedWithAnotherAccount,
                    "This provider already has an account associated with it. Call RecoverAccountFromProvider or log out from the provider",
                    otherAccount: found.Value.Id);
            }
        }
        else
        {
            if (CodeOf(found.Exception) != NotFound)
                return Fail(AccountAssociationErrorType.InternalError, found.Exception!.Message, CodeOf(found.Exception));
            var bound = await _logins.AssociateAccountToPlayer(stored, type);
            if (!bound.IsSuccessful)
                return Fail(AccountAssociationErrorType.InternalError, bound.Exception!.Message, CodeOf(bound.Exception));
            isFirstProvider = bound.Value.Count == 1;
        }
        AccountChanged?.Invoke(stored.Id, stored.Id, type, isFirstProvider, false);
        _metrics.Association.Succeed(type);
        return null;
    }

    private async Task<AccountRecoveryError?> Recover(ProviderType type)
    {
        var login = await _logins.Login(type);
        if (!login.IsSuccessful)
        {
            _metrics.Recovery.Fail(CodeOf(login.Exception), type);
            return new AccountRecoveryError(AccountRecoveryErrorType.LoginWithProviderFailed, login.Exception!.Message);
        }
        var found = await _logins.RecoverAccount(type);
        if (!found.IsSuccessful)
        {
            var kind = CodeOf(found.Exception) == NotFound ? AccountRecoveryErrorType.NoAccountFound : AccountRecoveryErrorType.InternalError;
            _metrics.Recovery.Fail(kind.ToStatusCode(), type);
            return new AccountRecoveryError(kind, found.Exception!.Message);
        }
        var account = found.Value;
        if (_file.Read() is { } former)
            ReportRecovery(former, account, type).Detach();
        _headers.SetPlayer(account, isEnabledOnNative: false);
        _identification.UpdatePlayer(account);
        _file.Write(account);
        _metrics.Recovery.Succeed(type);
        return null;
    }

    /// <summary>Asks, still as the former account, whether anybody can ever find back to it.</summary>
    private async Task ReportRecovery(PlayerAccount former, PlayerAccount account, ProviderType type)
    {
        var bound = await _logins.GetAccountProviders(former, update: false);
        bound.Match(
            providers => AccountChanged?.Invoke(former.Id, account.Id, type, false, former.Id != account.Id && providers.Count == 0),
            error => _logger.LogDebug($"[AccountManager] Could not send analytics event for account recovery. Error: {error!.Message}"));
    }
}
