using Engine.Loop;

namespace Qel.Modules.Device;

/// <summary>The links to the game that players open elsewhere on their device. A desktop knows of none, so whoever has one hands it over.</summary>
public sealed class OpenedLinks
{
    private Action<string>? _opened;

    /// <summary>The link that started the game, or an empty text.</summary>
    public string LaunchLink { get; set; } = "";

    public string getLaunchLink() => LaunchLink;

    public void register(Action<string> listener) => _opened += listener;

    public void unregister(Action<string> listener) => _opened -= listener;

    /// <summary>Hands a link to the running game, on its main thread.</summary>
    public void Open(string link) => _opened.Raise(link);
}
