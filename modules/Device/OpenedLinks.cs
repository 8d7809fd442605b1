using Engine;
using Engine.Loop;

namespace Qel.Modules.Device;

/// <summary>The links to the game that players open elsewhere on their device. They start a program of their own, which says so here or through a <see cref="LinkPipe"/>.</summary>
public sealed class OpenedLinks : IDisposable
{
    private CancellationTokenSource? _listenerCancellation;
    private Action<string>? _opened;

    /// <summary>The link that started the game, or an empty text.</summary>
    public string LaunchLink { get; set; } = "";

    /// <summary>Takes the link that started the game, which is followed once: a game that starts anew inside the program finds none.</summary>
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

    /// <summary>Hands a link to the running game, on its main thread.</summary>
    public void Open(string link) => _opened.Raise(link);

    public void Dispose() => _listenerCancellation?.Cancel();
}
