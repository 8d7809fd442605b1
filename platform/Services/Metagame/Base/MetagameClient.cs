using Engine.Services;
using Newtonsoft.Json;
using Newtonsoft.Json.Serialization;
using Orvalis.Platform.Account;
using Orvalis.Platform.Telemetry;
using Quenda;

namespace Orvalis.Platform.Metagame;

/// <summary>
/// The platform's client for metagame servers, for games that do not have their own client. Identifies the game, the device and
/// the player to the servers. Can retry if it fails to connect.
/// </summary>
internal sealed class MetagameClient : IMetagameClient
{
    private readonly IQuendaClient _client;
    private readonly MetagameConnectionOptions _options;
    private readonly IPlatformLogger _logger;
    private readonly IHistogram _requestDuration;
    private readonly TimeProvider _clock;
    private int _remainingAttempts;
    private bool _reportsStatus;
    private bool _isReconnecting;

    /// <summary>
    /// Whether an attempt by <see cref="TryConnect"/> is in progress. Until it ends, reported disconnections belong to the previous
    /// connection.
    /// </summary>
    private bool _isConnecting;
    private bool _disposed;

    /// <param name="client">Transports the messages. It is disposed of together with this client.</param>
    public MetagameClient(
        IQuendaClient client,
        MetagameConnectionOptions options,
        IPlatformDeviceInfo device,
        IPlatformIdentification identification,
        IPlatformLogger logger,
        IHistogram requestDuration,
        TimeProvider clock)
    {
        _client = client;
        _options = options;
        _logger = logger;
        _requestDuration = requestDuration;
        _clock = clock;
        client.SerializerFactory = new SerializerFactory(new JsonSerializerSettings
        {
            ContractResolver = new StrictContractResolver { NamingStrategy = new SnakeCase() },
        });
        client.NetWorkStateChangedEvent += OnNetworkState;
        AddToHandshake("fiu", identification.DeviceId);
        AddToHandshake("bundleId", identification.BundleId);
        AddToHandshake("deviceType", device.Model);
        AddToHandshake("language", device.Region.LanguageCode);
        AddToHandshake("osVersion", device.System.Version);
        AddToHandshake("region", device.Region.CountryCode);
    }

    public IMetagameClientStatusHandler? StatusHandler { get; set; }

    public PlayerAccount? Account { get; set; }

    public bool IsConnected => _client.State == QuendaClientState.Connected;

    public void Connect()
    {
        if (_options.CertificateName == null)
            _logger.LogWarning("[MetagameConnection] No certificate is set, so only servers on this computer can be reached.");
        if (Account is { } account)
        {
            AddToHandshake("tenantID", account.TenantId);
            AddToHandshake("accountID", account.Id);
            AddToHandshake("securityToken", account.SecurityToken);
        }
        else
        {
            _logger.LogWarning("[MetagameConnection] Account was not set on MetagameClient so authentication handshake parameters will not be sent.");
        }
        StartConnecting(reconnecting: false);
    }

    public void Reconnect() => StartConnecting(reconnecting: true);

    public void Disconnect()
    {
        _logger.LogDebug("[MetagameConnection] Will disconnect");
        _reportsStatus = false;
        DisconnectClient();
    }

    public void ForceDisconnect()
    {
        _logger.LogDebug("[MetagameConnection] Will disconnect forcefully.");
        // The network raises no event if an attempt to connect is abandoned.
        var isSilent = _reportsStatus && _client.State == QuendaClientState.Connecting;
        DisconnectClient();
        if (!isSilent)
            return;
        _reportsStatus = false;
        StatusHandler?.OnDisconnected(this, null);
    }

    public Task<Result<T>> Request<T>(string route, object parameters)
    {
        var completion = new TaskCompletionSource<Result<T>>();
        var startTime = _clock.GetUtcNow();
        _client.Request<T>(
            route,
            parameters,
            response => Complete(Result<T>.Success(response)),
            error => Complete(Result<T>.Error(new MetagameServerError(error.Code, error.Msg, error.Metadata))));
        return completion.Task;

        void Complete(Result<T> result)
        {
            // Skips the measurement if the clock was set back during the request.
            if ((_clock.GetUtcNow() - startTime).TotalMilliseconds is > 0 and var elapsed)
                _requestDuration.Observe(elapsed, ("route", route), ("success", result.IsSuccessful ? "true" : "false"));
            completion.SetResult(result);
        }
    }

    public void Subscribe<T>(string route, Action<T> callback) => _client.OnRoute(route, callback);

    public void Unsubscribe(string route) => _client.OffRoute(route);

    public void Dispose()
    {
        StatusHandler = null;
        _disposed = true;
        _client.Dispose();
    }

    /// <summary>
    /// Disconnects unless the client has been disposed of. Disposing of it makes pending requests fail, and their callbacks may
    /// try to disconnect.
    /// </summary>
    private void DisconnectClient()
    {
        if (!_disposed)
            _client.Disconnect();
    }

    private void AddToHandshake(string key, string value) => _options.HandshakeParameters[key] = value;

    private void StartConnecting(bool reconnecting)
    {
        // Also ends a connection that has just been restored automatically: the data in its handshake may be outdated.
        if (_client.State is QuendaClientState.Connecting or QuendaClientState.Connected)
            _client.Disconnect();
        _isReconnecting = reconnecting;
        _remainingAttempts = _options.ConnectionRetries + 1;
        TryConnect();
    }

    private void TryConnect()
    {
        _remainingAttempts--;
        _reportsStatus = _isConnecting = true;
        _logger.LogDebug($"[MetagameConnection] Will connect to host '{_options.Host}' on port '{_options.Port}'.");
        _client.Connect(_options.Host, _options.Port, _options.HandshakeParameters);
    }

    private void OnNetworkState(QuendaNetWorkState state, NetworkError? error)
    {
        if (!_reportsStatus)
            return;
        _logger.LogDebug($"[MetagameConnection] (on {(_isReconnecting ? "reconnect" : "connect")}) observed change to network state '{state}'.");
        // Outdated: the client is already connecting again and will report another result.
        if (state == QuendaNetWorkState.Connected && _client.State == QuendaClientState.Connecting)
            return;
        _isConnecting &= state is not (QuendaNetWorkState.Connected or QuendaNetWorkState.FailToConnect);
        // False while the client reconnects automatically.
        var ended = !_isConnecting && _client.State is QuendaClientState.Inited or QuendaClientState.Disconnecting;
        switch (state)
        {
            case QuendaNetWorkState.FailToConnect when _remainingAttempts > 0:
                TryConnect();
                break;
            case QuendaNetWorkState.FailToConnect:
                _reportsStatus = false;
                StatusHandler?.OnFailedToConnect(this, error);
                break;
            case QuendaNetWorkState.Connected when _isReconnecting:
                StatusHandler?.OnReconnected(this);
                break;
            case QuendaNetWorkState.Connected:
                StatusHandler?.OnConnected(this);
                break;
            case QuendaNetWorkState.Disconnected when ended:
                _reportsStatus = false;
                StatusHandler?.OnDisconnected(this, error);
                break;
            case QuendaNetWorkState.Kicked when ended:
                _reportsStatus = false;
                StatusHandler?.OnKicked(this);
                break;
        }
    }

    /// <summary>Snake case that also separates the letters of abbreviations: "AccountID" becomes "account_i_d".</summary>
    private sealed class SnakeCase : NamingStrategy
    {
        protected override string ResolvePropertyName(string name) =>
            string.Concat(name.Select(static (letter, i) => i > 0 && char.IsUpper(letter)
                ? $"_{char.ToLowerInvariant(letter)}"
                : $"{(i == 0 ? char.ToLowerInvariant(letter) : letter)}"));
    }
}
