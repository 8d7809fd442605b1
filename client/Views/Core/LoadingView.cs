using Engine.Content;
using Engine.Interface;
using Taloran.Client.App;

namespace Taloran.Client.Views.Core;

/// <summary>Shows a loading bar and calls back when loading is complete.</summary>
public sealed class LoadingView : Element
{
    [Authored]
    private LoadingBarView _loadingBar = null!;

    private ILoadProgress? _progress;
    private Action? _completionCallback;

    public void SetupLoadProgress(ILoadProgress progress, Action? completionCallback) =>
        (_progress, _completionCallback) = (progress, completionCallback);

    protected override void OnFrame()
    {
        if (_progress == null)
            return;
        var progress = _progress.LoadProgress;
        _loadingBar.SetPercentage(progress * 100);
        if (progress < 1 || _completionCallback == null)
            return;
        var callback = _completionCallback;
        _completionCallback = null;
        callback();
    }
}
