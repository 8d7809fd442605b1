using Engine.Loop;
using Orvalis.Platform.Networking;

namespace Orvalis.Platform.Account;

internal sealed class PlatformAccountManager : IPlatformAccountManager, IDisposable
{
    private readonly PlatformIdentification _identification;
    private readonly IPlatformDeviceInfo _device;
    private readonly IPlatformLogger _logger;
    private readonly AccountFile _file;
    private readonly LoginController _logins;
    private readonly AccountMetrics _metrics;
    private readonly ServiceClient _service;
    private readonly TaskCompletionSource _signedIn = new();
    private bool _isDisposed;

    public PlatformAccountManager(
        PlatformNetworking networking,
        PlatformIdentification identification,
        IPlatformDeviceInfo device,
        IPlatformTelemetry telemetry,
        IPlatformLogger logger,
        AccountFile file,
        IReadOnlyDictionary<ProviderType, ILoginProvider> providers)
    {
        _identification = identification;
        _device = device;
        _logger = logger;
        _file = file;
        _file.SaveFailed = reason => logger.LogError($"[AccountManager] Failed to save player account data due to IO error: {reason}");
        _metrics = new AccountMetrics(telemetry.Metrics);
        _service = new ServiceClient(networking, PlatformServiceHosts.AuthenticationHost, new PlatformNetworkingOptions { ExponentialBackoffMaxAttempts = 2 });
        _logins = new LoginController(providers, new ServiceClient(networking, PlatformServiceHosts.AuthenticationHost), identification, logger);
        Links = new AccountLinks(_logins, file, identification, networking.Headers, _metrics, logger);
        identification.PlayerUpdated += _ => _signedIn.TrySetResult();
    }

    public event Action? OnAuthenticated;

    public event Action<PlatformAccountError>? OnFailedToAuthenticate;

    /// <summary>Raised before <see cref="OnAuthenticated"/>, unless the player recovered another account while signing in.</summary>
    public event Action<PlayerAccount>? OnPlayerAccountDataReceived;

    public AuthenticationStatus AuthenticationStatus { get; private set; }

    /// <summary>The account that was signed in during this session, even if the player has recovered another one since.</summary>
    public PlayerAccount? Account { get; private set; }

    /// <summary>Completes when the player first signs in or recovers an account in this session.</summary>
    public Task SignedIn => _signedIn.Task;

    public AccountLinks Links { get; }

    public void CreateOrAuthenticate(Action<PlatformAuthenticationResult>? callback = null)
    {
        if (AuthenticationStatus == AuthenticationStatus.Authenticated)
        {
            callback.Raise(new PlatformAuthenticationResult(_identification.Player, null));
            return;
        }
        var stored = _file.Read();
        if (stored != null && stored.Id != _identification.Player.AccountId)
        {
            _file.Delete();
            stored = null;
        }
        _logger.LogInfo(stored != null
            ? "[AccountManager] Player account found. Authenticating account."
            : "[AccountManager] Player account not found. Creating a new account.");
        AuthenticationStatus = AuthenticationStatus.Authenticating;
        CompleteAuthentication(
            stored != null ? Authenticate(stored) : Create(),
            stored != null ? _metrics.Authentication : _metrics.Creation,
            callback).Detach();
    }

    public void AssociateAccountWithProvider(ProviderType providerType, Action success, Action<AccountAssociationError> failure) =>
        InvokeCallback(Links.Associate(providerType), success, failure).Detach();

    public void DisassociateAccountFromProvider(ProviderType providerType, Action? success, Action<AccountDisassociationError>? failure) =>
        InvokeCallback(Links.Disassociate(providerType), success, failure).Detach();

    public void RecoverAccountFromProvider(ProviderType providerType, Action<IPlatformPlayer> success, Action<AccountRecoveryError> failure) =>
        InvokeCallback(Links.Recover(providerType), () => success(_identification.Player), failure).Detach();

    public void LoadAssociatedProviders(Action<IReadOnlyList<ProviderType>>? success, Action<ProviderAssociationLoadError> failure)
    {
        async Task Load()
        {
            var result = await Links.LoadProviders();
            result.Match(providers => success.Raise(providers), error => failure(new ProviderAssociationLoadError(error!.Message)));
        }

        Load().Detach();
    }

    public bool Logout(ProviderType providerType) => _logins.Logout(providerType);

    public bool IsLogged(ProviderType providerType) => _logins.Find(providerType)?.IsLogged == true;

    public bool IsAssociated(ProviderType providerType) => _logins.Find(providerType)?.IsAssociated == true;

    public bool IsProviderEnabled(ProviderType providerType) => _logins.Find(providerType)?.IsEnabled == true;

    /// <summary>
    /// Stops reporting the results of attempts to sign in. If a pending attempt still succeeds, its account is stored unless there
    /// already is one.
    /// </summary>
    public void Dispose() => _isDisposed = true;

    private static async Task InvokeCallback<TError>(Task<TError?> attempt, Action? success, Action<TError>? failure) where TError : class
    {
        if (await attempt is { } error)
            failure.Raise(error);
        else
            success.Raise();
    }

    private async Task<(PlayerAccount? Account, PlatformAccountError? Error)> Create()
    {
        var request = new CreateRequest(_identification.TenantId, _identification.Player.AccountId, BuildAccountData());
        var response = await _service.Send(AccountEndpoints.Create, request);
        if (response.Error != null)
            return (null, CreateError(response.StatusCode, response.Error));
        return response.Data?.Account is { CanSignIn: true } account
            ? (account, null)
            : (null, new PlatformAccountError(500, "Failed to deserialize server response. Account was not persisted."));
    }

    private async Task<(PlayerAccount? Account, PlatformAccountError? Error)> Authenticate(PlayerAccount stored)
    {
        var data = BuildAccountData();
        var response = await _service.Send(
            AccountEndpoints.Authenticate,
            new AuthenticateRequest(_identification.TenantId, stored.Id, stored.SecurityToken, data));
        return response.Error != null ? (null, CreateError(response.StatusCode, response.Error)) : (stored with { AccountData = data }, null);
    }

    private static PlatformAccountError CreateError(int code, string error) => new(code, $"{error} ({code})");

    /// <summary>Reports the result of an attempt. Calls the callback before it changes the status.</summary>
    private async Task CompleteAuthentication(
        Task<(PlayerAccount?, PlatformAccountError?)> attempt,
        AccountMetrics.Outcome metric,
        Action<PlatformAuthenticationResult>? callback)
    {
        var player = _identification.Player.AccountId;
        var (account, error) = await attempt;
        if (_isDisposed)
        {
            if (account != null && _file.Read() == null)
                _file.Write(account);
            return;
        }
        if (account == null)
        {
            callback.Raise(new PlatformAuthenticationResult(null, error));
            AuthenticationStatus = AuthenticationStatus.Unauthenticated;
            OnFailedToAuthenticate.Raise(error!);
            metric.Fail(error!.Code);
            return;
        }
        Account = account;
        // If the player recovered another account while this one was signing in, they keep the recovered one.
        if (_identification.Player.AccountId == player)
        {
            _file.Write(account);
            OnPlayerAccountDataReceived.Raise(account);
        }
        callback.Raise(new PlatformAuthenticationResult(_identification.Player, null));
        AuthenticationStatus = AuthenticationStatus.Authenticated;
        OnAuthenticated.Raise();
        metric.Succeed();
    }

    private PlayerAccountData BuildAccountData() => new()
    {
        Fiu = _identification.DeviceId,
        BundleId = _identification.BundleId,
        Platform = _device.System.Platform.ToString().ToLowerInvariant(),
        BuildNumber = _identification.GameBuildNumber,
        DeviceType = _device.Model,
        ClientVersion = _identification.GameVersion,
        Language = _device.Region.LanguageCode,
        OsVersion = _device.System.Version,
        Region = _device.Region.CountryCode,
    };
}
