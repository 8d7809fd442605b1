using Engine.Services;
using Logging;
using Newtonsoft.Json;

namespace NQuenda;

/// <summary>Service discovery: keeps a server in the shared list and reports the other servers in it.</summary>
internal sealed class ServerList(SDConfig config, Server self, Action<ServiceDiscoveryAction, Server> onServer)
{
    private const string LogTag = "ServerList";

    private readonly EtcdClient _etcd = new(config.Endpoints);
    private readonly CancellationTokenSource _stop = new();
    private readonly Dictionary<string, (string Text, Server Server)> _known = [];
    private readonly string _prefix = $"{config.EtcdPrefix}servers/";
    private long _lease;
    private Task _work = Task.CompletedTask;

    private TimeSpan RetryDelay => TimeSpan.FromMilliseconds(config.RetryDelayMilliseconds);

    /// <summary>Adds the server to the list and reads the other entries. Throws if etcd cannot be reached.</summary>
    public async Task Join()
    {
        for (var attempt = 0; ; attempt++)
        {
            try
            {
                await Register();
                await Synchronize();
                _work = Task.WhenAll(Task.Run(KeepRegistered), Task.Run(WatchServers));
                return;
            }
            catch (Exception error) when (IsTransient(error) && attempt < config.MaxNumberOfRetries)
            {
                await Task.Delay(RetryDelay);
            }
        }
    }

    /// <summary>Removes the server from the list and stops reporting other servers to it.</summary>
    public async Task Leave()
    {
        await _stop.CancelAsync();
        await _work;
        try
        {
            if (_lease != 0)
                await _etcd.Revoke(_lease, CancellationToken.None);
        }
        catch (Exception error) when (IsTransient(error))
        {
            Logger.LogInfo(LogTag, "Can't reach the server list; this server's entry will expire by itself.");
        }
        _etcd.Dispose();
    }

    private static bool IsTransient(Exception error) => error is HttpRequestException or IOException or OperationCanceledException or JsonException;

    private async Task Register()
    {
        _lease = await _etcd.Grant(config.HeartbeatTTLSec, _stop.Token);
        await _etcd.Put($"{_prefix}{self.Type}/{Uri.EscapeDataString(self.Id)}", JsonConvert.SerializeObject(self), _lease, _stop.Token);
    }

    private Task KeepRegistered() => RepeatUntilStopped(async () =>
    {
        await Task.Delay(TimeSpan.FromSeconds(config.HeartbeatTTLSec / 3.0), _stop.Token);
        if (!await _etcd.KeepAlive(_lease, _stop.Token))
            await Register();
    });

    private Task WatchServers() => RepeatUntilStopped(async () =>
    {
        // Reads the whole list before each watch because changes may have been missed since the last one.
        var revision = await Synchronize();
        using var timeout = CancellationTokenSource.CreateLinkedTokenSource(_stop.Token);
        timeout.CancelAfter(TimeSpan.FromSeconds(config.SyncServersIntervalSec));
        await foreach (var (key, value) in _etcd.Watch(_prefix, revision + 1, timeout.Token))
            Update(key, value);
    });

    private async Task RepeatUntilStopped(Func<Task> work)
    {
        while (!_stop.IsCancellationRequested)
        {
            try
            {
                await work();
            }
            catch (Exception error) when (IsTransient(error))
            {
                await Task.Delay(RetryDelay, _stop.Token).ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
            }
        }
    }

    private async Task<long> Synchronize()
    {
        var (values, revision) = await _etcd.Read(_prefix, _stop.Token);
        foreach (var removed in _known.Keys.Except(values.Keys).ToArray())
            Update(removed, null);
        foreach (var (key, value) in values)
            Update(key, value);
        return revision;
    }

    private void Update(string key, string? value)
    {
        if (_known.GetValueOrDefault(key).Text == value)
            return;
        if (_known.Remove(key, out var previous))
            onServer(ServiceDiscoveryAction.ServerRemoved, previous.Server);
        if (value == null || !config.ServerTypeFilters.Contains(key[_prefix.Length..].Split('/')[0]))
            return;
        if (Read(value) is { } server)
        {
            _known.Add(key, (value, server));
            onServer(ServiceDiscoveryAction.ServerAdded, server);
        }
        else
        {
            Logger.LogWarn(LogTag, $"Can't read an entry in the server list: {key}");
        }
    }

    private static Server? Read(string entry)
    {
        try
        {
            return TolerantReader.Read<Server>(entry);
        }
        catch (JsonException)
        {
            return null;
        }
    }
}
