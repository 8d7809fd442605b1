using Orvalis.Platform.Metagame.Hooks;
using Orvalis.Platform.Persistence;

namespace Orvalis.Platform.Metagame.Configuration;

/// <summary>Collects the configuration documents that a game needs. Each part of the game can add its own.</summary>
/// <inheritdoc cref="MetagameConfigurationClient(IMetagameRequester, FilePersistency, IEnumerable{ConfigInfo}, HookPool, IPlatformLogger)"/>
public sealed class ConfigurationBuilder(IMetagameRequester servers, FilePersistency cache, HookPool getConfigsHooks, IPlatformLogger logger)
{
    private readonly List<ConfigInfo> _configs = [];
    private IPlatformLogger _logger = logger;

    public ConfigurationBuilder AddConfigs(params ConfigInfo[] configs)
    {
        _configs.AddRange(configs);
        return this;
    }

    public ConfigurationBuilder SetLogger(IPlatformLogger logger)
    {
        _logger = logger;
        return this;
    }

    public MetagameConfigurationClient Build() => new(servers, cache, _configs, getConfigsHooks, _logger);
}
