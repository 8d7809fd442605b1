using Engine;
using Engine.Services;
using Logging;

namespace Orvalis.Platform;

/// <summary>The domains whose links open the game. Without any, there are no deep links.</summary>
public sealed class DeepLinkConfig(IEnumerable<string?>? domains)
{
    /// <summary>The configuration that ships with the current host's game.</summary>
    public static DeepLinkConfig Instance => Load(EngineHost.Current!.Resources);

    /// <summary>Loads the domains that ship with the game.</summary>
    public static DeepLinkConfig Load(Resources resources) => TolerantReader.Read<DeepLinkConfig>(resources.ReadText(nameof(DeepLinkConfig)) ?? "") ?? new([]);

    public IReadOnlyList<string> DomainsList { get; } = [.. (domains ?? []).OfType<string>().Where(static domain => domain.Length > 0)];

    public string? DefaultDomain => DomainsList.Count > 0 ? DomainsList[0] : null;

    public bool IsConfigValid()
    {
        if (DomainsList.Count > 0)
            return true;
        Log.Current.Write(LogKind.Error, "[DeepLink] Deeplink Universal Domain is empty, please provide it in the DeepLinkConfig asset.");
        return false;
    }
}
