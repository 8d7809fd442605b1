using Orvalis.Platform.Metagame.Hooks;

namespace Orvalis.Platform.Metagame.Configuration;

/// <summary>Collects who gets the documents when the servers have been asked for them.</summary>
public sealed class ConfigurationHooksBuilder(IHookSerializer serializer)
{
    private readonly List<Hook> _getConfigs = [];

    public void AddGetConfigurationHook(Hook hook) => _getConfigs.Add(hook);

    /// <summary>The pool to call; hooks that are added later still reach it.</summary>
    public HookPool Build() => new(serializer, _getConfigs);
}
