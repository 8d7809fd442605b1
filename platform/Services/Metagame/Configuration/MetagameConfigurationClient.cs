using System.Security.Cryptography;
using System.Text;
using Engine.Loop;
using Newtonsoft.Json;
using Orvalis.Platform.Metagame.Hooks;
using Orvalis.Platform.Persistence;
using Protos.V1;

namespace Orvalis.Platform.Metagame.Configuration;

/// <param name="Type">The type that the document is parsed as.</param>
public sealed record ConfigInfo(string Name, Type Type);

/// <summary>A cache for configuration documents from the metagame servers. Only downloads documents that have changed.</summary>
public sealed class MetagameConfigurationClient
{
    private const string GetConfigsRoute = "metagame.configurationHandler.getConfigs";

    private readonly IMetagameRequester _servers;
    private readonly FilePersistency _cache;
    private readonly HookPool _getConfigsHooks;
    private readonly IPlatformLogger _logger;
    private readonly OrderedDictionary<string, ConfigInfo> _configs = [];

    /// <param name="cache">A folder that is only used for these documents.</param>
    /// <param name="getConfigsHooks">Called with all documents after each successful request.</param>
    public MetagameConfigurationClient(
        IMetagameRequester servers,
        FilePersistency cache,
        IEnumerable<ConfigInfo> configs,
        HookPool getConfigsHooks,
        IPlatformLogger logger)
    {
        _servers = servers;
        _cache = cache;
        _getConfigsHooks = getConfigsHooks;
        _logger = logger;
        foreach (var config in configs)
        {
            if (_configs.ContainsKey(config.Name))
                logger.LogWarning($"There is already a configuration with the name {config.Name}. It will be overwritten!");
            _configs[config.Name] = config;
        }
    }

    /// <summary>Updates the cached documents. Returns the hashes of those that the servers have sent.</summary>
    public async Task<Result<IReadOnlyList<string>>> GetConfigs(string accountId, string securityToken)
    {
        _logger.LogDebug($"Requesting configs: {string.Join(", ", _configs.Keys)}");
        var response = await _servers.Request<GetConfigsResponse>(GetConfigsRoute, new GetConfigsArgs
        {
            Id = accountId,
            SecurityToken = securityToken,
            Configs = { _configs.Keys.Select(name => new ConfigSpec { Name = name, Hash = GenerateHash(_cache.Read<byte[]>(name)) }) },
        });
        if (!response.IsSuccessful)
            return Result<IReadOnlyList<string>>.Error(response.Exception);
        foreach (var config in response.Value.UpdatedConfigs)
            Store(config);
        _getConfigsHooks.CallHooks(null, [.. _configs.Values.Select(config => GetCachedConfig(config.Name, config.Type)).OfType<object>()]);
        return Result<IReadOnlyList<string>>.Success([.. response.Value.UpdatedConfigs.Select(static config => config.Hash)]);
    }

    /// <inheritdoc cref="GetConfigs"/>
    public Task<Result<IReadOnlyList<string>>> RequestConfigsAndHashes(string accountId, string securityToken) => GetConfigs(accountId, securityToken);

    /// <summary>Like <see cref="GetConfigs"/>, but with callbacks.</summary>
    public void RequestConfigs(string accountId, string securityToken, Action? success, Action<MetagameServerError>? failure)
    {
        async Task Request()
        {
            var result = await GetConfigs(accountId, securityToken);
            result.Match(_ => success.Raise(), error => failure.Raise((MetagameServerError)error!));
        }

        Request().Detach();
    }

    /// <summary>Returns the cached document, or null.</summary>
    public T? GetCachedConfig<T>(string name) => (T?)GetCachedConfig(name, typeof(T));

    /// <inheritdoc cref="GetCachedConfig{T}"/>
    public object? GetCachedConfig(string name, Type type) =>
        _cache.Read<byte[]>(name) is { Length: > 0 } data ? JsonConvert.DeserializeObject(Encoding.UTF8.GetString(data), type) : null;

    private static string GenerateHash(byte[]? data) => data is { Length: > 0 } ? Convert.ToHexStringLower(SHA1.HashData(data)) : "";

    private void Store(Config config)
    {
        if (!_configs.ContainsKey(config.Name))
        {
            if (config.Data.IsEmpty)
                return;
            // Prevents path traversal: the server chooses the name, which becomes a file name.
            if (config.Name is "" or "." or ".." || config.Name.Contains('\\') || config.Name.IndexOfAny(Path.GetInvalidFileNameChars()) >= 0)
            {
                _logger.LogWarning("The servers have sent a configuration whose name is not a valid file name.");
                return;
            }
        }
        _logger.LogDebug($"Received new version for config: {config.Name}, hash: {config.Hash}");
        _cache.Write(config.Name, config.Data.ToByteArray());
    }
}
