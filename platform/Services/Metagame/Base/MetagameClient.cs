using Engine.Services;
using Newtonsoft.Json;
using Newtonsoft.Json.Serialization;
using Orvalis.Platform.Account;
using Orvalis.Platform.Telemetry;
using Quenda;

namespace Orvalis.Platform.Metagame;

/// <summary>
/// The platform's client of metagame servers, for games without one of their own: introduces game, device and player,
/// and tries again when the servers cannot be reached.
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

    /// <summary>Whether an attempt has been made whose outcome is not known yet; what is told of an end meanwhile is about the line before.</summary>
    private bool _isConnecting;
    private bool _disposed;

    /// <param name="client">Carries the messages; it belongs to this one from now on.</param>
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
        client.SerializerFactory = new SerializerFactory(new JsonSerializerSettings { ContractResolver = new StrictContractResolver { NamingStrategy = new SnakeCase() } });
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
            _logger.LogWarning("[MetagameConnection] No certificate is set, so only servers on this machine can be reached.");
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
        // A reconnect that is given up raises no event of the network.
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
            // Guards against a clock that was changed meanwhile.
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

    /// <summary>Callbacks of requests that fail at the end may still call this on a disposed client.</summary>
    private void DisconnectClient()
    {
        if (!_disposed)
            _client.Disconnect();
    }

    private void AddToHandshake(string key, string value) => _options.HandshakeParameters[key] = value;

    private void StartConnecting(bool reconnecting)
    {
        // Ends a reconnect first, also one that has just succeeded: it may be for another player.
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
        // News of a line that is being made anew already: another outcome follows.
        if (state == QuendaNetWorkState.Connected && _client.State == QuendaClientState.Connecting)
            return;
        _isConnecting &= state is not (QuendaNetWorkState.Connected or QuendaNetWorkState.FailToConnect);
        // False while the client reconnects by itself.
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

    /// <summary>Snake case with an underscore before every capital, as the servers have it.</summary>
    private sealed class SnakeCase : NamingStrategy
    {
        protected override string ResolvePropertyName(string name) =>
            string.Concat(name.Select(static (letter, i) => i > 0 && char.IsUpper(letter) ? $"_{char.ToLowerInvariant(letter)}" : $"{(i == 0 ? char.ToLowerInvariant(letter) : letter)}"));
    }
}
