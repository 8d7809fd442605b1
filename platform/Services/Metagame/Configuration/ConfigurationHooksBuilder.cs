using Orvalis.Platform.Metagame.Hooks;

namespace Orvalis.Platform.Metagame.Configuration;

/// <summary>Collects hooks that receive the configuration documents after each successful request for updates.</summary>
public sealed class ConfigurationHooksBuilder(IHookSerializer serializer)
{
    private readonly List<Hook> _getConfigs = [];

    public void AddGetConfigurationHook(Hook hook) => _getConfigs.Add(hook);

    /// <summary>Returns the collected hooks, including hooks that are added later.</summary>
    public HookPool Build() => new(serializer, _getConfigs);
}
