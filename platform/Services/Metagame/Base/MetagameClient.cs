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
    private bool _listening;
    private bool _reconnecting;

    /// <summary>Whether an attempt has been made whose outcome is not known yet; what is told of an end meanwhile is about the line before.</summary>
    private bool _attempting;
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
        client.SerializerFactory = new SerializerFactory(new JsonSerializerSettings { ContractResolver = new CompleteRecords { NamingStrategy = new SnakeCase() } });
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
        Begin(reconnecting: false);
    }

    public void Reconnect() => Begin(reconnecting: true);

    public void Disconnect()
    {
        _logger.LogDebug("[MetagameConnection] Will disconnect");
        _listening = false;
        Leave();
    }

    public void ForceDisconnect()
    {
        _logger.LogDebug("[MetagameConnection] Will disconnect forcefully.");
        // A reconnect that is given up raises no event of the network.
        var isSilent = _listening && _client.State == QuendaClientState.Connecting;
        Leave();
        if (!isSilent)
            return;
        _listening = false;
        StatusHandler?.OnDisconnected(this, null);
    }

    public Task<Result<T>> Request<T>(string route, object parameters)
    {
        var answered = new TaskCompletionSource<Result<T>>();
        var begun = _clock.GetUtcNow();
        _client.Request<T>(
            route,
            parameters,
            answer => End(Result<T>.Success(answer)),
            error => End(Result<T>.Error(new MetagameServerError(error.Code, error.Msg, error.Metadata))));
        return answered.Task;

        void End(Result<T> result)
        {
            // Guards against a clock that was changed meanwhile.
            if ((_clock.GetUtcNow() - begun).TotalMilliseconds is > 0 and var elapsed)
                _requestDuration.Observe(elapsed, ("route", route), ("success", result.IsSuccessful ? "true" : "false"));
            answered.SetResult(result);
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
    private void Leave()
    {
        if (!_disposed)
            _client.Disconnect();
    }

    private void AddToHandshake(string key, string value) => _options.HandshakeParameters[key] = value;

    private void Begin(bool reconnecting)
    {
        // Ends a reconnect first, also one that has just succeeded: it may be for another player.
        if (_client.State is QuendaClientState.Connecting or QuendaClientState.Connected)
            _client.Disconnect();
        _reconnecting = reconnecting;
        _remainingAttempts = _options.ConnectionRetries + 1;
        Attempt();
    }

    private void Attempt()
    {
        _remainingAttempts--;
        _listening = _attempting = true;
        _logger.LogDebug($"[MetagameConnection] Will connect to host '{_options.Host}' on port '{_options.Port}'.");
        _client.Connect(_options.Host, _options.Port, _options.HandshakeParameters);
    }

    private void OnNetworkState(QuendaNetWorkState state, NetworkError? error)
    {
        if (!_listening)
            return;
        _logger.LogDebug($"[MetagameConnection] (on {(_reconnecting ? "reconnect" : "connect")}) observed change to network state '{state}'.");
        // News of a line that is being made anew already: another outcome follows.
        if (state == QuendaNetWorkState.Connected && _client.State == QuendaClientState.Connecting)
            return;
        _attempting &= state is not (QuendaNetWorkState.Connected or QuendaNetWorkState.FailToConnect);
        // False while the client reconnects by itself.
        var ended = !_attempting && _client.State is QuendaClientState.Inited or QuendaClientState.Disconnecting;
        switch (state)
        {
            case QuendaNetWorkState.FailToConnect when _remainingAttempts > 0:
                Attempt();
                break;
            case QuendaNetWorkState.FailToConnect:
                _listening = false;
                StatusHandler?.OnFailedToConnect(this, error);
                break;
            case QuendaNetWorkState.Connected when _reconnecting:
                StatusHandler?.OnReconnected(this);
                break;
            case QuendaNetWorkState.Connected:
                StatusHandler?.OnConnected(this);
                break;
            case QuendaNetWorkState.Disconnected when ended:
                _listening = false;
                StatusHandler?.OnDisconnected(this, error);
                break;
            case QuendaNetWorkState.Kicked when ended:
                _listening = false;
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
