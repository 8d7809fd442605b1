using Engine;
using Engine.Services;
using Logging;

namespace Orvalis.Platform;

/// <summary>The domains whose links lead into the game; without one there are no deep links.</summary>
public sealed class DeepLinkConfig(IEnumerable<string?>? domains)
{
    /// <summary>The domains that the current host's game was shipped with.</summary>
    public static DeepLinkConfig Instance => Load(EngineHost.Current!.Resources);

    /// <summary>The domains that the game was shipped with.</summary>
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
