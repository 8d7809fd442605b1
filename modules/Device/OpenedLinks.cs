using Engine;
using Engine.Loop;

namespace Qel.Modules.Device;

/// <summary>
/// Links to the game that players open in other programs. Each of them starts a new program, which either sets <see cref="LaunchLink"/>
/// or sends the link to the running game through a <see cref="LinkPipe"/>.
/// </summary>
public sealed class OpenedLinks : IDisposable
{
    private CancellationTokenSource? _listenerCancellation;
    private Action<string>? _opened;

    /// <summary>The link that started the game, or an empty string.</summary>
    public string LaunchLink { get; set; } = "";

    /// <summary>Returns the link that started the game and clears it so that a restart within this program does not open it again.</summary>
    public string getLaunchLink()
    {
        var link = LaunchLink;
        LaunchLink = "";
        return link;
    }

    public void register(Action<string> listener)
    {
        _opened += listener;
        if (_listenerCancellation != null)
            return;
        _listenerCancellation = new CancellationTokenSource();
        LinkPipe.Listen(EngineHost.Current!, Open, _listenerCancellation.Token);
    }

    public void unregister(Action<string> listener) => _opened -= listener;

    /// <summary>Passes a link to the running game. Must be called on the main thread.</summary>
    public void Open(string link) => _opened.Raise(link);

    public void Dispose() => _listenerCancellation?.Cancel();
}
